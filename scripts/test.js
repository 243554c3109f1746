import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { installChromium } from './chromium.js';
import { installPackages } from './packages.js';

installPackages();

const reports = mkdtempSync(join(tmpdir(), 'brimvel-tests-'));
const unitReport = join(reports, 'unit.json');
const browserReport = join(reports, 'browser.json');
process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = browserReport;

const steps = [
  ['Type check', 'npm run types'],
  ['Lint', 'npm run lint'],
  ['Format check', 'npm run formatted'],
  ['Unit tests', `npm run unit -- --reporter=default --reporter=json --outputFile.json="${unitReport}"`],
  // Built in another mode and folder, so that the settings and the dist/ of a phone build stay as they are.
  ['Build', `npm run build -- --mode test --outDir "${join(reports, 'build')}" --emptyOutDir`],
  ['Browser tests', 'npm run e2e -- --reporter=list,json'],
];

/** What to do about the step that failed. */
let advice;
const failed = steps.find(([name, command]) => {
  console.log(`\n=== ${name} ===`);
  advice = name === 'Browser tests' ? installChromium() : undefined;
  if (advice) return true;
  advice = `again alone: ${command.split(' -- ')[0]}`;
  return spawnSync(command, { shell: true, stdio: 'inherit' }).status !== 0;
});

const counts = [unitCounts(read(unitReport)), browserCounts(read(browserReport))];
rmSync(reports, { recursive: true });
if (failed) console.log(`\n=== Failed: ${failed[0]} (${advice}) ===`);
console.log(`\n${closingLine(counts)}`);
process.exitCode = failed ? 1 : 0;

function read(report) {
  try {
    return JSON.parse(readFileSync(report, 'utf8'));
  } catch {
    return undefined;
  }
}

function unitCounts(report) {
  if (!report) return { passed: 0, failed: 0, skipped: 0 };
  // A file that can't be loaded counts as failed, though it has no failed tests.
  const broken = report.testResults.filter((file) => file.status === 'failed' && file.assertionResults.length === 0);
  return {
    passed: report.numPassedTests,
    failed: report.numFailedTests + broken.length,
    skipped: report.numPendingTests + report.numTodoTests,
  };
}

function browserCounts(report) {
  if (!report) return { passed: 0, failed: 0, skipped: 0 };
  const { expected, unexpected, skipped } = report.stats;
  return { passed: expected, failed: unexpected, skipped };
}

function closingLine(counts) {
  const sum = (what) => counts.reduce((total, count) => total + count[what], 0);
  const skipped = sum('skipped');
  return `${sum('passed')} passed, ${sum('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`;
}

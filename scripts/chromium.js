import { spawnSync } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

/** The browser that the tests drive: the one set in CHROMIUM_PATH or on the PATH; undefined for Playwright's own. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram);
}

/** Installs a browser if there is none. Returns what the user has to do if that fails. */
export function installChromium() {
  const found = findChromium();
  if (found) return isProgram(found) ? undefined : `CHROMIUM_PATH names no program: ${found}`;
  if (startsPlaywrightsOwn()) return undefined;

  console.log('Installing Chromium …');
  if (process.getuid?.() === 0) {
    run(
      'command -v apt-get >/dev/null && apt-get update && apt-get install -y --no-install-recommends chromium fonts-liberation',
    );
    if (findChromium()) return undefined;
  }
  run('npx playwright install chromium');
  return startsPlaywrightsOwn() ? undefined : 'install Chromium or Chrome, or set CHROMIUM_PATH to its program file';
}

/** Whether Playwright has a browser of its own, and the system all that this browser needs. */
function startsPlaywrightsOwn() {
  const start = "import('@playwright/test').then(({ chromium }) => chromium.launch()).then((own) => own.close())";
  return spawnSync(process.execPath, ['-e', start]).status === 0;
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

function run(command) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync(command, { shell: true, stdio: 'inherit', env });
}

// Plays the chains of tests/chains/: a thousand of each, or those that are named, such as "1-5000" or "plans 17".
import { spawnSync } from 'node:child_process';

const words = process.argv.slice(2);
const isNumber = (word) => /^\d/.test(word);
process.env.CHAINS = words.find(isNumber) ?? '1-1000';
const file = words.find((word) => !isNumber(word)) ?? '';

const command = `npx vitest run tests/chains/${file} --disable-console-intercept`;
process.exitCode = spawnSync(command, { shell: true, stdio: 'inherit' }).status ?? 1;

import { defineConfig } from '@playwright/test';
import app from '../../playwright.config.ts';

/** The app, and beside it an empty page that is built in the same way. */
const serve = (folder: string, address: RegExp) => ({
  command: `node tests/serve.js ${folder}`,
  cwd: process.cwd(),
  wait: { stdout: address },
  gracefulShutdown: { signal: 'SIGTERM' as const, timeout: 2000 },
});

export default defineConfig({
  ...app,
  testDir: '.',
  testMatch: 'bench.ts',
  timeout: 10 * 60_000,
  workers: 1,
  webServer: [serve('', /localhost:(?<app_port>\d+)/), serve('tests/bench/empty', /localhost:(?<empty_port>\d+)/)],
  use: { ...app.use, screenshot: 'off', trace: 'off' },
});

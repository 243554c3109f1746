import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.js';
import { usedPhone } from './tests/fixtures/browser/phone.ts';

export default defineConfig({
  testDir: 'tests',
  testMatch: '*.spec.ts',
  fullyParallel: true,
  workers: '75%',
  // Tests that lead through several screens take long when many run side by side.
  timeout: 180_000,
  expect: { timeout: 15_000 },
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  webServer: {
    command: 'node tests/serve.js',
    // The server takes any free port and tells it here.
    wait: { stdout: /localhost:(?<app_port>\d+)/ },
    env: { TZ: 'UTC' },
    gracefulShutdown: { signal: 'SIGTERM', timeout: 2000 },
  },
  use: {
    baseURL: `http://localhost:${process.env.APP_PORT}`,
    viewport: { width: 390, height: 844 },
    storageState: usedPhone(),
    hasTouch: true,
    locale: 'en-US',
    // A zone that is neither the server's nor that of the demo's gateways, so that a mix-up shows.
    timezoneId: 'America/New_York',
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
});

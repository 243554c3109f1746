// Builds the app as it is now, with none of a phone build's settings, and serves it together with the local cloud.
// The name of a folder makes it build the page there instead.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';

const outDir = mkdtempSync(join(tmpdir(), 'brimvel-app-'));
process.on('exit', () => rmSync(outDir, { recursive: true }));
process.on('SIGTERM', () => process.exit());

process.env.VITE_CLIENT_PASSWORD = '135790';
process.env.VITE_WEB_SITE = 'https://www.example.com';
const page = { root: process.argv[2], configFile: 'vite.config.ts' };
const rolldownOptions = page.root ? { input: join(page.root, 'index.html') } : {};
await build({ ...page, envDir: false, logLevel: 'warn', build: { outDir, emptyOutDir: true, rolldownOptions } });
const server = await preview({ ...page, build: { outDir }, preview: { port: 0 } });
server.printUrls();

// Builds the app as it is now, with none of a phone build's settings, and serves it together with the local cloud.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';

const outDir = mkdtempSync(join(tmpdir(), 'brimvel-app-'));
process.on('exit', () => rmSync(outDir, { recursive: true }));
process.on('SIGTERM', () => process.exit());

await build({ envDir: false, logLevel: 'warn', build: { outDir, emptyOutDir: true } });
const server = await preview({ build: { outDir }, preview: { port: 0 } });
server.printUrls();

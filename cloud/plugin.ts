/*
 * Hooks the local cloud into Vite, with the same setup for the development server and the preview.
 * HTTP requests pass through middlewares, while the phones' link and the home network's bridge
 * attach to the HTTP server itself and end with it.
 */
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { openDemo } from './demo/demo.ts';
import { openBridge } from './home-network/bridge.ts';
import { closeHomeNetwork } from './home-network/home-network.ts';
import { answerHttp } from './server/https.ts';
import { openLink } from './server/link.ts';
import { PICTURES, sendPicture } from './server/pictures.ts';
import { endWorlds } from './world.ts';

/** The local cloud: stands in for the cloud server on the address that serves the app. */
export function localCloud(): Plugin {
  return { name: 'local-cloud', configureServer: start, configurePreviewServer: start };
}

function start({ httpServer, middlewares, config }: ViteDevServer | PreviewServer): void {
  // Comes first, but hands on each request it has no answer for, so the two below and Vite still
  // get theirs.
  middlewares.use((request, response, next) => void answerHttp(request, response, next));
  middlewares.use('/maps/api/js', sendMapScript);
  middlewares.use(PICTURES, sendPicture);
  // In middleware mode Vite has no HTTP server of its own.
  if (!httpServer) return;
  openLink(httpServer as Server);
  openBridge(httpServer as Server);
  httpServer.on('close', endWorlds).on('close', closeHomeNetwork);
  // Waits for listening, so the demo opens once the server is up.
  httpServer.once('listening', () => config.logger.info(openDemo()));
}

/** For an app without a map service of its own. */
async function sendMapScript(_: IncomingMessage, response: ServerResponse): Promise<void> {
  response.setHeader('Content-Type', 'text/javascript');
  response.end(await readFile(new URL('server/map-script.js', import.meta.url)));
}

import type { IncomingMessage, ServerResponse } from 'node:http';

/** Where the pictures are that the maker shows in the app. */
export const PICTURES = '/in-app-images/';

/** Draws a picture for any name, and writes the name on it. */
export function sendPicture({ url = '' }: IncomingMessage, response: ServerResponse): void {
  const words = /([a-z-]*)\.svg/.exec(url)?.[1].replaceAll('-', ' ') ?? '';
  response.setHeader('Content-Type', 'image/svg+xml');
  response.end(`<svg xmlns="http://www.w3.org/2000/svg" width="320" height="400" viewBox="0 0 320 400">
  <rect width="320" height="400" fill="#0b5d45"/>
  <path d="M160 70c32 39 62 78 62 107a62 62 0 0 1-124 0c0-29 30-68 62-107z" fill="#7ad3ae"/>
  <text x="160" y="300" fill="#fff" font-family="sans-serif" font-size="26" text-anchor="middle">${words}</text>
</svg>`);
}

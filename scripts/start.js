import { installPackages } from './packages.js';

installPackages();

// The local cloud takes any password for the accounts that contractors make for their clients.
process.env.VITE_CLIENT_PASSWORD ??= '135790';

const { createServer } = await import('vite');
const server = await createServer();

try {
  await server.listen();
} catch (error) {
  const { port } = server.config.server;
  console.error(
    /already in use/.test(error.message)
      ? `Port ${port} is in use: stop the program that uses it, or take another port: PORT=${port + 1} npm start`
      : `The app could not start: ${error.message}`,
  );
  process.exit(1);
}
const [address] = server.resolvedUrls.local;
console.log(`The app runs at ${address}`);
console.log(`Its page for the home network (sign in first, then open it in the same tab): ${address}local.html`);

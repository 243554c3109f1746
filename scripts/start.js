import { installPackages } from './packages.js';

installPackages();

// The local cloud takes any password for the accounts that contractors make for their clients.
process.env.VITE_CLIENT_PASSWORD ??= '135790';

// PowerShell may take "--" out of "npm start -- --host". Then npm itself takes the option, and only tells it here.
const isForPhones = process.argv.includes('--host') || !!process.env.npm_config_host;

const { createServer } = await import('vite');
const server = await createServer({ server: { host: isForPhones } });

try {
  await server.listen();
} catch (error) {
  const { port } = server.config.server;
  const setPort = process.platform === 'win32' ? `$env:PORT=${port + 1};` : `PORT=${port + 1}`;
  console.error(
    /already in use/.test(error.message)
      ? `Port ${port} is in use: stop the program that uses it, or take another port: ${setPort} npm start`
      : `The app could not start: ${error.message}`,
  );
  process.exit(1);
}
const { local, network } = server.resolvedUrls;
const [address] = local;
console.log(`The app runs at ${address}`);
console.log(`Its page for the home network (sign in first, then open it in the same tab): ${address}local.html`);
if (isForPhones) console.log(`On a phone in the same Wi-Fi: ${network.join(' or ') || 'this computer has no network'}`);

// Runs first, and uses only what every version of Node knows, so that an old one can say what it lacks.
const [major, minor] = process.versions.node.split('.').map(Number);

if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node ${process.versions.node} is too old: install Node 20.19 or later from https://nodejs.org`);
  process.exit(1);
}

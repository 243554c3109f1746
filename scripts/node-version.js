// Runs first, and uses only what every version of Node knows, so that an old one can say what it lacks.
const [major, minor] = process.versions.node.split('.').map(Number);

// The bundler runs on no 21, and not on the first ones of 22.
if (major < 20 || major === 21 || (major === 20 && minor < 19) || (major === 22 && minor < 12)) {
  console.error(`Node ${process.versions.node} is too old: install Node 22.12 or later from https://nodejs.org`);
  process.exit(1);
}

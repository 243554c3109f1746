import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

/** Installs the packages that package-lock.json names, unless exactly these are there. */
export function installPackages() {
  if (packagesMatch() && bundlerLoads()) return;
  console.log('Installing packages …');
  const { status } = spawnSync('npm ci --include=dev --loglevel=error', { shell: true, stdio: 'inherit' });
  if (status !== 0) {
    console.error('The packages could not be installed: see the message of npm above, then try again.');
    process.exit(1);
  }
}

/** The bundler has a part for each system and kind of processor, which another Node or a shared folder may lack. */
const bundlerLoads = () => spawnSync(process.execPath, ['-e', "import('vite')"]).status === 0;

function packagesMatch() {
  const wanted = lockedPackages('package-lock.json');
  const installed = lockedPackages('node_modules/.package-lock.json');
  return Object.entries(wanted).every(([path, { version, optional }]) => {
    if (path === '') return true;
    return path in installed ? installed[path].version === version : optional === true;
  });
}

function lockedPackages(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages;
  } catch {
    return {};
  }
}

// npm run package: makes the installer for Windows. See package/README.md.
import { NODE } from './package/fetchPackages.mjs';
import { build, havePackages, haveTools, TO_START } from './prepare.mjs';
import { TO_PACKAGE, TO_SIGN } from './windows/places.mjs';

const major = (/** @type {string} */ version) => version.split('.')[0];
// It puts the start script into the program's file, in a form of its own.
if (major(process.versions.node) !== major(NODE.version))
  stop(`The program is to run with Node.js ${NODE.version}, so this needs Node.js ${major(NODE.version)} too.`);

console.log('This takes some two minutes, and longer the first time.');
haveTools([...TO_START, ...TO_PACKAGE, ...(process.env.OSTREL_SIGN ? TO_SIGN : [])]);
havePackages();
await build();
const { makeInstaller } = await import('./package/makeInstaller.mjs');
try {
  makeInstaller();
} catch (error) {
  stop(/** @type {Error} */ (error).message);
}

/** @param {string} sentence */
function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

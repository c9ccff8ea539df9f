// npm run package: makes the installer for Windows. See package/README.md.
import { build, havePackages, haveTools, TO_START } from './prepare.mjs';
import { TO_PACKAGE, TO_SIGN } from './windows/places.mjs';

console.log('This takes some two minutes, and longer the first time.');
haveTools([...TO_START, ...TO_PACKAGE, ...(process.env.OSTREL_SIGN ? TO_SIGN : [])]);
havePackages();
await build();
const { makeInstaller } = await import('./package/makeInstaller.mjs');
try {
  makeInstaller();
} catch (error) {
  console.error(/** @type {Error} */ (error).message);
  process.exit(1);
}

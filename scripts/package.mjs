// npm run package: makes the installer for Windows. See package/README.md.
import { build, havePackages, haveTools } from './prepare.mjs';
import { TO_PACKAGE } from './windows/places.mjs';

haveTools(TO_PACKAGE);
havePackages();
await build();
const { makeInstaller } = await import('./package/makeInstaller.mjs');
await makeInstaller();

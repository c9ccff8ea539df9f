// Makes the profile with which the browser starts for the first time.
import { join } from 'node:path';
import { runnerImport } from 'vite';

/** @param {string} name */
const file = name => join(import.meta.dirname, name);

// There the first start doesn't use it, and the browser would leave an icon for it in the menu.
if (process.platform === 'win32') process.exit();
// What the core notes meanwhile is none of the user's journal.
process.env.OSTREL_PROFILE = file('../dist/test-profile');

/** @type {{ module: typeof import('./texts/plugin.ts') }} */
const { module: plugin } = await runnerImport(file('texts/plugin.ts'));
/** @type {{ module: typeof import('./newProfile/makeProfile.ts') }} */
const { module } = await runnerImport(file('newProfile/makeProfile.ts'), { plugins: [plugin.texts()] });
await module.makeProfile(file('../dist/newProfile'), file('../dist/renderer')).catch(({ message }) => {
  console.error(message);
  process.exit(1);
});

// Makes the profile with which the browser starts for the first time.
import { join } from 'node:path';
import { runnerImport } from 'vite';

/** @param {string} name */
const file = name => join(import.meta.dirname, name);

/** @type {{ module: typeof import('./texts/plugin.ts') }} */
const { module: plugin } = await runnerImport(file('texts/plugin.ts'));
/** @type {{ module: typeof import('./newProfile/makeProfile.ts') }} */
const { module } = await runnerImport(file('newProfile/makeProfile.ts'), { plugins: [plugin.texts()] });
await module.makeProfile(file('../dist/newProfile'), file('../dist/renderer')).catch(({ message }) => {
  console.error(message);
  process.exit(1);
});

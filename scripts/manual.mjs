// Prints the user's manual out of `docs`.
import { join } from 'node:path';
import { runnerImport } from 'vite';

/** @type {{ module: typeof import('./manual/printManual.ts') }} */
const { module } = await runnerImport(join(import.meta.dirname, 'manual/printManual.ts'));
await module.printManual(join(import.meta.dirname, '../dist/resources')).catch(({ message }) => {
  console.error(message);
  process.exit(1);
});

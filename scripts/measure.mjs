// `npm run measure -- NAME …` builds scripts/measure/NAME.ts as the core process is built, and runs it.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { havePackages, haveTools, TO_MEASURE } from './prepare.mjs';

const MEASURES = ['textAccuracy', 'textSpeed', 'roundTrip', 'buildSpeed'];

const [name = '', ...args] = process.argv.slice(2);
if (!MEASURES.includes(name)) {
  console.error(`Usage: npm run measure -- ${MEASURES.join('|')} FILE_OR_FOLDER…`);
  process.exit(2);
}
haveTools(TO_MEASURE);
havePackages();

const { build } = await import('vite');
const outDir = join(import.meta.dirname, '../dist/measure');
await build({
  configFile: false,
  logLevel: 'error',
  ssr: { noExternal: true, external: ['pdfjs-dist'] },
  build: { ssr: join(import.meta.dirname, `measure/${name}.ts`), outDir, emptyOutDir: false, target: 'node20' },
});
process.exit(spawnSync(process.execPath, [join(outDir, `${name}.js`), ...args], { stdio: 'inherit' }).status ?? 1);

// `npm run measure -- NAME …` builds scripts/measure/NAME.ts as the core process is built, and runs it.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { havePackages, haveTools, TO_MEASURE, TO_START } from './prepare.mjs';

/**
 * Each name is both what the user types and the name of a file in scripts/measure, so a new
 * measure must be listed here to be run.
 */
const MEASURES = [
  'speed',
  'textAccuracy',
  'textSpeed',
  'redactedWords',
  'roundTrip',
  'revisions',
  'buildSpeed',
  'reductionSpeed',
  'splitSpeed',
  'combineSpeed',
  'printSpeed',
  'viewerSpeed',
  'damagedFiles',
  'taggedFiles',
  'sheets',
  'exportedWords',
  'standards',
  'archiveCopies',
  'checkSpeed',
  'accessibility',
  'locks',
  'batchSpeed',
  'batch',
  'comparisons',
  'editing',
  'wordPages',
];

const [name = '', ...args] = process.argv.slice(2);
// The name becomes part of the paths below, so an unknown or absent one ends here with the list of
// names, before anything is checked or built.
if (!MEASURES.includes(name)) {
  console.error(`Usage: npm run measure -- ${MEASURES.join('|')} FILE_OR_FOLDER…`);
  process.exit(2);
}
const TO_TIME_BUILDS = [
  ...TO_START,
  { file: '/usr/bin/time', debian: 'time', use: 'tells how much memory qpdf takes' },
];
const TO_LAY_OUT = [{ file: '/usr/lib/cups/filter/pdftopdf', debian: 'cups-filters', use: 'puts pages on sheets' }];
const TO_REDUCE = [...TO_START, { file: '/usr/bin/gs', debian: 'ghostscript', use: 'makes files smaller' }];
const TO_COMPARE_SPEED = [
  ...TO_START,
  { commands: ['mutool'], debian: 'mupdf-tools', use: 'redacts, beside the program' },
  { commands: ['gs'], debian: 'ghostscript', use: 'makes copies for the archive' },
  { commands: ['comparepdf'], debian: 'comparepdf', use: 'compares the same files' },
  { file: '/usr/share/R/doc/manual/refman.pdf', debian: 'r-doc-pdf', use: 'long documents' },
];
/**
 * What a measure needs beyond TO_MEASURE, by its name. Measures that need nothing more have no
 * entry.
 */
const more = {
  speed: TO_COMPARE_SPEED,
  buildSpeed: TO_TIME_BUILDS,
  reductionSpeed: TO_REDUCE,
  batchSpeed: TO_START,
  batch: TO_START,
  wordPages: [...TO_START, { commands: ['soffice'], debian: 'libreoffice-writer', use: 'prints the Word files' }],
  editing: [
    ...TO_START,
    { commands: ['soffice'], debian: 'libreoffice-writer', use: 'lays out the documents that are changed' },
  ],
  viewerSpeed: TO_START,
  exportedWords: TO_START,
  printSpeed: TO_LAY_OUT,
  comparisons: [{ file: '/usr/bin/comparepdf', debian: 'comparepdf', use: 'compares the same files' }],
};
// Reflect.get gives undefined for a measure without an entry, and the empty list then stands in.
haveTools([...TO_MEASURE, ...(Reflect.get(more, name) ?? [])]);
havePackages();

/**
 * Loaded only after the checks above: an import at the top would run before them, and fail first
 * where packages are lacking.
 */
const { build } = await import('vite');
/**
 * A measure speaks French, and needs no dictionary.
 * @type {import('vite').Plugin}
 */
const noTexts = {
  name: 'no-texts',
  // Claiming the id as its own keeps Vite from looking for such a file. For other ids, undefined
  // leaves the work to the next plugin.
  resolveId: id => (id === 'virtual:texts/all' ? id : undefined),
  load: id => (id === 'virtual:texts/all' ? 'export default () => new Map();' : undefined),
};
/**
 * Measures lie beside the other built folders in dist, and one of them starts ../main/index.js
 * from here.
 */
const outDir = join(import.meta.dirname, '../dist/measure');
await build({
  configFile: false,
  logLevel: 'error',
  plugins: [noTexts],
  ssr: { noExternal: true, external: ['pdfjs-dist', 'playwright-core', 'vite', '@napi-rs/canvas'] },
  // As in vite.config.ts.
  resolve: {
    alias: { '#binary-trie': join(import.meta.dirname, '../node_modules/unicode-properties/binaryTrie.browser.js') },
  },
  build: {
    ssr: join(import.meta.dirname, `measure/${name}.ts`),
    outDir,
    emptyOutDir: false,
    target: 'node20',
    assetsDir: '',
  },
});
// The exit code of the measure is passed on. A measure ended by a signal has the status null,
// which counts as 1.
process.exit(spawnSync(process.execPath, [join(outDir, `${name}.js`), ...args], { stdio: 'inherit' }).status ?? 1);

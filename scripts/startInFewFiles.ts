import type { Plugin, Rolldown } from 'vite';
import { sourceFile } from './sourceFile.ts';

/** All that can't start without a module. */
function needing(module: string, context: Rolldown.ChunkingContext) {
  const found = new Set([module]);
  // It grows meanwhile.
  for (const id of found) for (const importer of context.getModuleInfo(id)?.importers ?? []) found.add(importer);
  return found;
}

/** The HTML files that load a module at their start. */
const startsWith = (module: string, context: Rolldown.ChunkingContext) =>
  [...needing(module, context)].filter(id => id.endsWith('.html'));

const isTab = (page: string) => page.endsWith('/interface.html');
const isPrintWindow = (page: string) => page.endsWith('/impression.html');

/** The page of a document's tab. Its `main.tsx` waits for the core: what is loaded meanwhile must not wait with it. */
const isOfTab = (module: string, context: Rolldown.ChunkingContext) =>
  !/\.html$|main\.tsx$/.test(module) && startsWith(module, context).some(isTab);

/** The pages beside a tab that start with a module of its start. */
function sharingWithTab(module: string, context: Rolldown.ChunkingContext) {
  const pages = startsWith(module, context);
  return pages.some(isTab) ? pages.filter(page => !isTab(page)) : [];
}

/** What `prepareOpening` loads first, with all that these import: it draws the first picture. */
const DRAWS_DOCUMENTS = ['opening/engineLibrary.ts', 'drawing/drawPage.ts', 'drawing/readAhead.ts'].map(file =>
  sourceFile(`renderer/pdf/${file}`),
);
/** What `prepareOpening` loads after that. */
const READS_DOCUMENTS = ['renderer/pdf/opening/readSource.ts', 'core/opening/takeOverPage.ts'].map(sourceFile);

/**
 * Left alone, the build makes a file for each set of pages and late features that share something, more than a hundred
 * for the start of a tab. Here it is one with what the small windows start with too, one with the controls, which only
 * the print window shares, and one with the rest. What opens the first document follows in two more: the engine with what
 * draws the first picture, and what reads the file after it. A group takes along all that its modules import.
 */
export const startInFewFiles: Rolldown.CodeSplittingGroup[] = [
  {
    // What only the small windows share stays theirs: their style sheet would change the look of a tab.
    name: (module, context) => (sharingWithTab(module, context).some(page => !isPrintWindow(page)) ? 'pages' : null),
    tags: ['$initial'],
    priority: 4,
  },
  {
    name: (module, context) => (sharingWithTab(module, context).some(isPrintWindow) ? 'controls' : null),
    tags: ['$initial'],
    priority: 3,
  },
  { name: (module, context) => (isOfTab(module, context) ? 'tab' : null), tags: ['$initial'], priority: 2 },
  { name: 'engine', test: module => DRAWS_DOCUMENTS.includes(module), priority: 1 },
  { name: 'opening', test: module => READS_DOCUMENTS.includes(module) },
];

const isCore = (module: string) => module.endsWith('/src/main/index.ts');

/** What the core needs before it starts the browser: threads and the rest of the program, which share it, would tear it up. */
export const coreInFewFiles: Rolldown.CodeSplittingGroup[] = [
  {
    name: (module, context) => (!isCore(module) && [...needing(module, context)].some(isCore) ? 'start' : null),
  },
];

/**
 * The core is no module: for each part of Node.js that a module imports, it would load all that this part could ever need,
 * and start the browser later by half. Its folder says so, as the package around it is one of modules.
 */
export const coreFormat = (): Plugin => ({
  name: 'core-format',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !!isSsrBuild,
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'package.json', source: '{ "type": "commonjs" }' });
  },
});

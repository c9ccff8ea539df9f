import type { Rolldown } from 'vite';
import { sourceFile } from './sourceFile.ts';

const SCRIPT = sourceFile('renderer/worker.ts');
const TABLE = sourceFile('renderer/workers.ts');
const TEXT_READER = sourceFile('renderer/pdf/reading/fileTexts/textReader.ts');
const BUILDER = sourceFile('renderer/pdf/building/builder.ts');
const OBJECT_LIBRARY = sourceFile('core/pdf/pdflib.ts');

type ModuleInfo = NonNullable<ReturnType<Rolldown.ChunkingContext['getModuleInfo']>>;

/** All that a module can't start without. */
function neededBy(module: string, context: Rolldown.ChunkingContext) {
  const found = new Set([module]);
  // It grows meanwhile.
  for (const id of found) for (const next of context.getModuleInfo(id)?.importedIds ?? []) found.add(next);
  return found;
}

/** The rows of the workers' table that load a module before their first answer. */
interface Rows {
  names: Set<string>;
  /** One of them reads no PDF files. */
  isLight: boolean;
}
const NONE: Rows = { names: new Set(), isLight: false };

/** By the table's module, which is the same as long as a build divides its modules. */
const known = new WeakMap<ModuleInfo, Map<string, Rows>>();

function rowsOf(module: string, context: Rolldown.ChunkingContext) {
  const table = context.getModuleInfo(TABLE);
  if (!table) return NONE;
  const all = known.get(table) ?? new Map<string, Rows>();
  if (!known.has(table))
    for (const row of table.dynamicallyImportedIds) {
      const needed = neededBy(row, context);
      for (const id of needed) {
        const { names, isLight } = all.get(id) ?? { ...NONE, names: new Set() };
        all.set(id, { names: names.add(row), isLight: isLight || !needed.has(OBJECT_LIBRARY) });
      }
    }
  known.set(table, all);
  return all.get(module) ?? NONE;
}

/** What does something as soon as it is loaded, and the rendering engine, must not come along unasked. */
const isLibrary = (module: string) => /\/(src\/(core|shared)|node_modules(?!\/pdfjs-dist))\//.test(module);

const group = (name: string, isIn: (rows: Rows) => boolean) => ({
  name: (module: string, context: Rolldown.ChunkingContext) =>
    isLibrary(module) && isIn(rowsOf(module, context)) ? name : null,
});

/**
 * Left alone, the build makes a file for each set of workers and late features that share something, and a save would wait
 * for more than 150. Here nearly all that workers share is in four: what also those need that read no PDF files, what reads
 * the text of pages, and what some or the one of builds need besides. The first search of a long document starts several
 * workers, which load the first two only. A group takes along all that its modules import.
 */
export const workersInFewFiles: Rolldown.CodeSplittingGroup[] = [
  {
    name: (module, context) => (module !== SCRIPT && neededBy(SCRIPT, context).has(module) ? 'workers-start' : null),
    priority: 5,
  },
  { ...group('workers-light', ({ names, isLight }) => isLight && names.size >= 3), priority: 4 },
  { ...group('workers-pdf', ({ names }) => names.has(TEXT_READER)), priority: 3 },
  { ...group('workers-more', ({ names }) => names.size >= 3), priority: 2 },
  { ...group('workers-build', ({ names }) => names.has(BUILDER)), priority: 1 },
];

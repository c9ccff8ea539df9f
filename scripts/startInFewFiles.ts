import type { Rolldown } from 'vite';

/** The HTML files that load a module at their start. */
function startsWith(module: string, context: Rolldown.ChunkingContext) {
  const found = new Set([module]);
  // It grows meanwhile.
  for (const id of found) for (const importer of context.getModuleInfo(id)?.importers ?? []) found.add(importer);
  return [...found].filter(id => id.endsWith('.html'));
}

const isTab = (page: string) => page.endsWith('/interface.html');

/** The page of a document's tab. Its `main.tsx` waits for the core: what is loaded meanwhile must not wait with it. */
const isOfTab = (module: string, context: Rolldown.ChunkingContext) =>
  !/\.html$|main\.tsx$/.test(module) && startsWith(module, context).some(isTab);

/**
 * Left alone, the build makes a file for each set of pages and late features that share something, more than a hundred
 * for the start of a tab. Here it is one with what several pages start with, and one with the rest.
 */
export const startInFewFiles: Rolldown.CodeSplittingGroup[] = [
  {
    // What only the small windows share stays theirs: their style sheet would change the look of a tab.
    name(module, context) {
      const pages = startsWith(module, context);
      return pages.length > 1 && pages.some(isTab) ? 'pages' : null;
    },
    tags: ['$initial'],
    priority: 1,
  },
  { name: (module, context) => (isOfTab(module, context) ? 'tab' : null), tags: ['$initial'] },
];

import type { Pages } from '../../../core/document/pageList';
import { REDACT_PATTERNS } from '../../../core/search/redactPatterns';
import { splitTerms } from '../../../core/search/splitTerms';
import { t } from '../../i18n';
import { type PageSearch, type SearchResult, scanDocument, searchPatterns, searchTerms } from '../../pdf/search';
import { documentState, sourceLookup } from '../../state/document';
import type { ScanMarks } from '../../state/scanning';
import { annotateResults, redactResults } from '../../state/searchMarks';
import { status } from '../../state/status';
import type { ActionWindow } from '../../window/appWindow';

/** Marks what is found in the text of new pages, and answers with a sentence that says so; nothing when none was asked. */
export async function markScans(app: ActionWindow, added: Pages, marks: ScanMarks): Promise<string> {
  const searches = searchesFor(marks);
  if (searches.length === 0) return '';
  const ids = new Set(added.map(({ id }) => id));
  const pages = app.get(documentState).pages.filter(({ id }) => ids.has(id));
  const results: SearchResult[] = [];
  for (const search of searches)
    await scanDocument(pages, app.get(sourceLookup), search, {
      signal: app.signal,
      onPage: found => results.push(...found),
    });
  if (results.length === 0) return t('Numérisation : rien trouvé à marquer dans le texte reconnu.');
  const { kind } = marks;
  await (kind === 'redact' ? redactResults(app, results) : annotateResults(app, results, kind));
  return app.get(status).message;
}

function searchesFor(marks: ScanMarks): PageSearch[] {
  const [terms, masks] = [splitTerms(marks.terms), splitTerms(marks.masks)];
  const patterns = REDACT_PATTERNS.map(({ id }) => id).filter(id => marks.patterns.includes(id));
  return [
    ...(terms.length ? [searchTerms(terms)] : []),
    ...(patterns.length || masks.length ? [searchPatterns(patterns, masks)] : []),
  ];
}

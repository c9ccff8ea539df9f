/*
 * Searches the recognised text of newly scanned pages and marks the hits. The settings become at
 * most two searches, one for terms and one for patterns and masks; their results are gathered over
 * all the new pages and then marked in one go. The outcome is a sentence for the user, and a
 * failure becomes one as well, so marking can't undo a scan that worked.
 */
import type { PageIds, Pages } from '../../../core/document/pageList';
import { REDACT_PATTERNS } from '../../../core/search/redactPatterns';
import { splitTerms } from '../../../core/search/splitTerms';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import {
  type PageSearch,
  type SearchResult,
  scanDocument,
  searchPatterns,
  searchTerms,
} from '../../pdf/reading/search';
import { documentState, sourceLookup } from '../../state/document/document';
import { status } from '../../state/frame/status';
import { NO_MARKS, type ScanMarks } from '../../state/ocr/scanning';
import { annotateResults, redactResults } from '../../state/search/searchMarks';
import type { ActionWindow } from '../../window/appWindow';

/**
 * Marks what is found in the text of new pages, and answers with a sentence that says so; an empty one when nothing was
 * asked for. Without pages the document is in another tab, out of reach.
 */
export async function markScans(app: ActionWindow, added: Pages | undefined, marks = NO_MARKS): Promise<string> {
  const searches = searchesFor(marks);
  // Comes before the check for pages, so that someone who asked for no marks isn't told that none
  // were made.
  if (searches.length === 0 || app.signal.aborted) return '';
  if (!added) return t('Rien n’y est marqué : le nouveau document est dans un autre onglet.');
  try {
    return await findAndMark(app, new Set(added.map(({ id }) => id)), searches, marks.kind);
  } catch (error) {
    // A stop by the user isn't worth a sentence; any other error is told in place of the result.
    return app.signal.aborted ? '' : describeLoadError(error);
  }
}

async function findAndMark(app: ActionWindow, ids: PageIds, searches: readonly PageSearch[], kind: ScanMarks['kind']) {
  // As they are by now, with their words.
  const pages = app.get(documentState).pages.filter(({ id }) => ids.has(id));
  const results: SearchResult[] = [];
  const onPage = (found: readonly SearchResult[]) => void results.push(...found);
  for (const search of searches) {
    // One search after the other, so the hits for terms come before those for patterns and masks.
    await scanDocument(pages, app.get(sourceLookup), search, { signal: app.signal, onPage });
  }
  if (results.length === 0) return t('Numérisation : rien trouvé à marquer dans le texte reconnu.');
  await (kind === 'redact' ? redactResults(app, results) : annotateResults(app, results, kind));
  // The marking leaves its message in the status, so this has to be read after the await.
  return app.get(status).message;
}

function searchesFor(marks: ScanMarks): PageSearch[] {
  const [terms, masks] = [splitTerms(marks.terms), splitTerms(marks.masks)];
  // Goes through the known patterns and not the chosen ones: the order is fixed, and an id that is
  // no longer known drops out. Terms alone give one search; terms with a mask give two.
  const patterns = REDACT_PATTERNS.map(({ id }) => id).filter(id => marks.patterns.includes(id));
  return [
    ...(terms.length ? [searchTerms(terms)] : []),
    ...(patterns.length || masks.length ? [searchPatterns(patterns, masks)] : []),
  ];
}

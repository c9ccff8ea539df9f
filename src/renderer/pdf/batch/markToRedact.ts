import type { BatchRedaction } from '../../../core/batch/options';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { pageSpans } from '../../../core/document/pageSpans';
import { objectAt } from '../../../core/pdf/objects';
import { rectOf } from '../../../core/pdf/pageBoxes';
import { redactMatches } from '../../../core/redaction/redactMatches';
import { matchesCriteria } from '../../../core/search/criteria';
import { documentProps } from '../../../core/search/readContent';
import { withLettersApart } from '../../../core/search/withLettersApart';
import { textsOfLooks } from '../../../core/text/annotationLooks';
import { wordsRead } from '../../../core/text/scans/wordsLeft';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { zonesOfMatches } from '../editing/pageEditing';
import { badlyRead } from '../ocr/badlyRead';
import { type DocumentSource, editableDoc } from '../opening/source';
import { fileForm } from '../reading/fileForm';
import {
  type PageSearch,
  patternsInText,
  type SearchResult,
  scanDocument,
  searchAnswers,
  searchComments,
  searchPatterns,
  searchTerms,
  termsInText,
} from '../reading/search';
import type { FileWatch } from './fileInWork';

interface MarkedPages {
  pages: Pages;
  notes: string[];
  /** Those of the notes that tell what was not redacted. */
  missing: string[];
  /** Nothing is to be redacted in this file. */
  isPassed?: boolean;
}

/** Marks what is asked for wherever the pages show or say it: in their text, in answers and in comments. `source` is their file. */
export async function markToRedact(
  pages: Pages,
  { source, sourceOf }: { source: DocumentSource; sourceOf(id: string): DocumentSource | undefined },
  { terms, patterns, masks, criteria = [], failsUnread }: BatchRedaction,
  { signal, onStep }: FileWatch,
): Promise<MarkedPages> {
  if (!matchesCriteria(documentProps(await editableDoc(source)), criteria)) {
    const passed = [t('pas de caviardage : propriétés hors critères')];
    return { pages, notes: passed, missing: passed, isPassed: true };
  }
  onStep(t('Recherche des données à caviarder…'));

  const search = await searchFor({ terms, patterns, masks }, source);
  const found: SearchResult[] = [];
  const unread: number[] = [];
  await scanDocument(pages, sourceOf, search, {
    onPage(results, page, isUnread) {
      found.push(...results);
      if (isUnread) unread.push(page);
    },
    signal,
    isThorough: true,
  });
  const unreadPages = pageSpans(unread);
  if (unreadPages && failsUnread)
    throw new Error(
      t(
        'tout n’est pas lisible page(s) {pages}, et des mots peuvent y rester : cochez la reconnaissance du texte dans la séquence, avant le caviardage',
        { pages: unreadPages },
      ),
    );

  let marked = pages;
  for (const [id, matches] of groupBy(found, ({ pageId }) => pageId)) {
    signal.throwIfAborted();
    const page = pages.find(page => page.id === id) as PageRef;
    const zones = await zonesOfMatches(sourceOf(page.sourceId) as DocumentSource, page, matches);
    marked = redactMatches(marked, id, matches, zones);
  }
  const doubtful = pageSpans(
    [...new Set([...unread, ...(await badlyRead(marked, sourceOf, signal))])].sort((a, b) => a - b),
  );
  const { length } = found;
  const done = length ? t('{length} occurrence(s) caviardée(s)', { length }) : !doubtful && t('rien à caviarder');
  const missing = doubtful
    ? [t('tout n’est pas lisible page(s) {pages} : des mots peuvent y rester', { pages: doubtful })]
    : [];
  return { pages: marked, notes: [...(done ? [done] : []), ...missing], missing };
}

const AS_TYPED = { asTyped: true };

async function searchFor(
  { terms: asked, patterns, masks }: Pick<BatchRedaction, 'terms' | 'patterns' | 'masks'>,
  source: DocumentSource,
): Promise<PageSearch> {
  const terms = withLettersApart(asked);
  const [findTerms, findPatterns] = [termsInText(terms, AS_TYPED), patternsInText(patterns, masks)];
  const inText = (text: string) => [...findTerms(text), ...findPatterns(text)];
  const [{ widgets }, doc] = await Promise.all([fileForm(source), editableDoc(source)]);
  async function answersOn({ sourceId, pageIndex }: PageRef) {
    if (sourceId !== source.id) return [];
    const answers = widgets.get(pageIndex)?.map(({ rect, value }) => ({ rect, answer: value })) ?? [];
    const shown = textsOfLooks(doc.getPage(pageIndex)).flatMap(({ dict, text }) => {
      const rect = rectOf(objectAt(dict, 'Rect'));
      return rect ? { rect, answer: text } : [];
    });
    return [...answers, ...shown];
  }
  const searches = [
    searchTerms(terms, AS_TYPED, wordsRead),
    searchPatterns(patterns, masks),
    searchAnswers(inText, answersOn),
    searchComments(inText),
  ];
  return async (page, view) => (await Promise.all(searches.map(search => search(page, view)))).flat();
}

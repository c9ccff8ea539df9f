// The search of a file whose content has been read.
import type { IndexedContent } from './embeddedIndex';
import type { FileHit, HitKind, PropertyCriterion } from './fileHits';
import { docPropertiesOf, matchesCriteria } from './criteria';
import type { Excerpt } from './findInPage';
import { lettersOf } from './firstLook';
import type { SearchOptions } from './normalize';
import { type PageTextItem } from './prepare';
import { findExpressionInPage, positiveLeaves, type SearchExpression } from './searchExpression';
import { type TextSearch, textSearch } from './textSearch';

/** What is looked for in many files. */
export interface FolderQuery {
  /** Each is searched for itself. */
  terms: readonly string[];
  /** It alone decides what is found on the pages. */
  expression?: SearchExpression | undefined;
  options: SearchOptions;
  bookmarks: boolean;
  comments: boolean;
  criteria: readonly PropertyCriterion[];
}

export function createContentSearch(query: FolderQuery) {
  const terms = query.terms.map(term => term.trim()).filter(Boolean);
  const searches = terms.map(text => textSearch({ kind: 'term', text }, query.options));
  const findTerms = (text: string) => inTurn(searches, text);
  const findOnPage = query.expression ? expressionSearch(query.expression, query.options) : findTerms;

  return ({ name, location }: Pick<FileHit, 'name' | 'location'>, content: IndexedContent): FileHit[] => {
    const { pages, props = {}, comments = [], bookmarks = [], fields = [] } = content;
    if (query.criteria.length && !matchesCriteria(docPropertiesOf(props), query.criteria)) return [];
    const hits: FileHit[] = [];
    const add = (kind: HitKind, pageNumber: number | null, excerpts: readonly Excerpt[]) => {
      for (const excerpt of excerpts) hits.push({ name, location, pageNumber, kind, excerpt });
    };
    if (!terms.length) {
      add('file', null, [{ before: '', match: name, after: '' }]);
      return hits;
    }
    if (query.bookmarks) for (const { title, page } of bookmarks) add('bookmark', page, findTerms(title));
    for (const [index, text] of pages.entries()) {
      add('text', index + 1, findOnPage(text));
      if (query.comments) add('comment', index + 1, findTerms(comments[index] ?? ''));
    }
    for (const answer of fields) add('field', null, findTerms(answer));
    return hits;
  };
}

const inTurn = (searches: readonly TextSearch[], text: string) =>
  text ? searches.flatMap(search => search.find(text)) : [];

function expressionSearch(expression: SearchExpression, options: SearchOptions) {
  const searches = positiveLeaves(expression).map(leaf => textSearch(leaf, options));
  return (text: string): Excerpt[] => {
    const letters = lettersOf(text);
    if (!searches.some(search => search.mayFindIn(letters))) return [];
    return findExpressionInPage(placedLines(text), expression, options).map(({ excerpt }) => excerpt);
  };
}

/** One below the other: an expression gives what it finds from the top of the page down. */
const placedLines = (text: string): PageTextItem[] =>
  text
    .split('\n')
    .map((str, rank) => ({ str, transform: [1, 0, 0, 1, 0, -2 * rank], width: str.length, height: 1, hasEOL: true }));

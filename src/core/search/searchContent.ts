// The search of a file whose content has been read.

import { matchesCriteria } from './criteria';
import type { IndexedContent } from './embeddedIndex';
import type { FileHit, HitKind, PropertyCriterion, StoredProps } from './fileHits';
import type { Excerpt } from './findInPage';
import { lettersOf } from './firstLook';
import type { SearchOptions } from './normalize';
import type { PageTextItem } from './prepare';
import { findExpressionInPage, positiveLeaves, type SearchExpression } from './searchExpression';
import { textSearch } from './textSearch';

/** What is looked for in many files. */
export interface FolderQuery {
  /** Each is searched for itself. */
  terms: readonly string[];
  /** When given, the expression alone decides what is found on the pages. */
  expression?: SearchExpression | undefined;
  options: SearchOptions;
  bookmarks: boolean;
  comments: boolean;
  criteria: readonly PropertyCriterion[];
}

/** More in one file help nobody, and would hold up the page that takes them. */
export const MOST_IN_FILE = 10_000;

export function createContentSearch({ criteria, expression, options, ...query }: FolderQuery) {
  const terms = query.terms.map(term => term.trim()).filter(Boolean);
  const searches = terms.map(text => textSearch({ kind: 'term', text }, options));
  const findTerms = (text: string) => (text ? searches.flatMap(search => search.find(text)) : []);
  const findOnPage = expression ? expressionSearch(expression, options) : findTerms;

  return {
    /** Whether the words of the file matter, and not its properties alone. */
    readsText: terms.length > 0 || expression !== undefined,
    isWanted: (props: StoredProps) => matchesCriteria(props, criteria),
    /** In a file that is wanted. */
    find(
      { name, location }: Pick<FileHit, 'name' | 'location'>,
      { pages, comments = [], bookmarks = [], fields = [] }: IndexedContent,
    ): FileHit[] {
      const hits: FileHit[] = [];
      const add = (kind: HitKind, pageNumber: number | null, excerpts: readonly Excerpt[]) => {
        for (const excerpt of excerpts) hits.push({ name, location, pageNumber, kind, excerpt });
      };
      if (!this.readsText) add('file', null, [{ before: '', match: name, after: '' }]);
      if (query.bookmarks) for (const { title, page } of bookmarks) add('bookmark', page, findTerms(title));
      for (const [index, text] of pages.entries()) {
        if (hits.length > MOST_IN_FILE) break;
        add('text', index + 1, findOnPage(text));
        if (query.comments) add('comment', index + 1, findTerms(comments[index] ?? ''));
      }
      for (const answer of fields) add('field', null, findTerms(answer));
      return hits.slice(0, MOST_IN_FILE);
    },
  };
}

function expressionSearch(expression: SearchExpression, options: SearchOptions) {
  const searches = positiveLeaves(expression).map(leaf => textSearch(leaf, options));
  return (text: string): Excerpt[] => {
    const letters = lettersOf(text);
    if (!searches.some(search => search.mayFindIn(letters))) return [];
    return findExpressionInPage(placedLines(text), expression, options).map(({ excerpt }) => excerpt);
  };
}

/** The lines of a text, one below the other: an expression gives what it finds from the top of the page down. */
const placedLines = (text: string): PageTextItem[] =>
  text
    .split('\n')
    .map((str, rank) => ({ str, transform: [1, 0, 0, 1, 0, -2 * rank], width: str.length, height: 1, hasEOL: true }));

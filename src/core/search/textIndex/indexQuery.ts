import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import type { FileHit, PropertyCriterion } from '../fileHits';
import type { SearchOptions } from '../normalize';
import {
  holdsExpression,
  type Leaf,
  parseExpression,
  positiveLeaves,
  pruneExpression,
  type SearchExpression,
} from '../searchExpression';
import { splitTerms } from '../splitTerms';
import { type TextSearch, textSearch } from '../textSearch';
import type { IndexedFile } from './memoryIndex';

export interface IndexQuery {
  /**
   * Expressions between ";" or line ends; any of the words, or all of them, anywhere in a file; a boolean expression that
   * holds for a file.
   */
  mode: 'exact' | 'any' | 'all' | 'boolean';
  text: string;
  options: SearchOptions;
  bookmarks: boolean;
  comments: boolean;
  criteria: readonly PropertyCriterion[];
}

/** A query as it is put to one index, without the words that this one ignores. */
export interface PreparedQuery {
  /** Whose occurrences are hits. */
  leaves: readonly Leaf[];
  /** Searches also for the terms that must not be there. */
  searches: ReadonlyMap<Leaf, TextSearch>;
  expression: SearchExpression | undefined;
  ignored: readonly string[];
}

/** What is searched besides the text of the pages. */
export interface SearchedParts {
  bookmarks: boolean;
  comments: boolean;
  /** Attachments, signatures and fields. */
  extras: boolean;
  metadata: boolean;
}

/** Phrases between quotation marks stay together. */
export const queryWords = (text: string) =>
  Array.from(text.matchAll(/"([^"]+)"|«\s*([^»]*?)\s*»|[^\s;]+/g), ([word, quoted, inGuillemets]) =>
    (quoted ?? inGuillemets ?? word).trim(),
  ).filter(Boolean);

/** Undefined for a boolean query that is not complete. */
export function prepareQuery(query: IndexQuery, stopWords: readonly string[] = []): PreparedQuery | undefined {
  const { mode, text, options } = query;
  const ignored = new Set<string>();
  const isIgnored = (term: string) => stopWords.includes(term) && !!ignored.add(term);
  const prepared = (leaves: readonly Leaf[], expression?: SearchExpression): PreparedQuery => ({
    leaves,
    searches: new Map(
      [...leaves, ...(expression ? positiveLeaves(expression, false) : [])].map(leaf => [
        leaf,
        textSearch(leaf, options),
      ]),
    ),
    expression,
    ignored: [...ignored],
  });

  if (mode !== 'boolean') {
    const terms = mode === 'exact' ? splitTerms(text) : queryWords(text);
    return prepared(terms.filter(term => !isIgnored(term)).map(term => ({ kind: 'term', text: term })));
  }
  if (!text.trim()) return prepared([]);
  const whole = parseExpression(text);
  const expression = whole && pruneExpression(whole, isIgnored);
  return whole && prepared(expression ? positiveLeaves(expression) : [], expression);
}

/** Whether a file with these letters may answer it: a quick look that spares reading most of them. */
export function mayAnswer({ leaves, searches, expression }: PreparedQuery, mode: IndexQuery['mode'], letters: string) {
  const mayHave = (leaf: Leaf) => searches.get(leaf)?.mayFindIn(letters) ?? true;
  if (expression) return mayHold(expression, mayHave);
  return mode === 'all' ? leaves.every(mayHave) : leaves.some(mayHave);
}

function mayHold(expression: SearchExpression, mayHave: (leaf: Leaf) => boolean): boolean {
  // What may be there may also be missing.
  if (expression.kind === 'not') return true;
  if (!('left' in expression)) return mayHave(expression);
  const [left, right] = [mayHold(expression.left, mayHave), mayHold(expression.right, mayHave)];
  return expression.kind === 'and' ? left && right : left || right;
}

interface Source extends Pick<FileHit, 'kind' | 'pageNumber'> {
  text: string;
  /** Of a property. */
  label?: string;
}

/** The hits of one file, page by page and then what stands on none. */
export function searchIndexedContent(
  file: IndexedFile,
  { mode }: Pick<IndexQuery, 'mode'>,
  { leaves, searches, expression }: PreparedQuery,
  parts: SearchedParts,
): FileHit[] {
  const sources = [...sourcesOf(file, parts)];
  const found = new Map(
    Array.from(searches, ([leaf, search]) => [leaf, sources.map(({ text }) => (text ? search.find(text) : []))]),
  );
  const isPresent = (leaf: Leaf) => !!found.get(leaf)?.some(excerpts => excerpts.length > 0);
  if (mode === 'all' && !leaves.every(isPresent)) return [];
  if (mode === 'boolean' && !(expression && holdsExpression(expression, isPresent))) return [];

  const { name, location } = file;
  return sources.flatMap(({ kind, pageNumber, label }, index) => {
    const known = new Set<string>();
    return leaves
      .flatMap(leaf => found.get(leaf)?.[index] ?? [])
      .flatMap(excerpt => {
        const key = JSON.stringify([excerpt.before, excerpt.match, excerpt.after]);
        if (known.has(key)) return [];
        known.add(key);
        const before = label === undefined ? excerpt.before : `${label} : ${excerpt.before}`;
        return { name, location, pageNumber, kind, excerpt: { ...excerpt, before } };
      });
  });
}

function* sourcesOf(file: IndexedFile, parts: SearchedParts): Iterable<Source> {
  for (const [index, text] of file.pages.entries()) {
    const pageNumber = index + 1;
    yield { kind: 'text', pageNumber, text };
    if (parts.comments) yield { kind: 'comment', pageNumber, text: file.comments?.[index] ?? '' };
  }
  if (parts.bookmarks)
    for (const { title, page } of file.bookmarks ?? []) yield { kind: 'bookmark', pageNumber: page, text: title };
  if (parts.extras) {
    for (const text of file.attachments ?? []) yield { kind: 'attachment', pageNumber: null, text };
    for (const text of file.signatures ?? []) yield { kind: 'signature', pageNumber: null, text };
    for (const text of file.fields ?? []) yield { kind: 'field', pageNumber: null, text };
  }
  if (parts.metadata)
    for (const [label, text] of propTexts(file.props)) yield { kind: 'property', pageNumber: null, text, label };
}

/** The texts among the properties, with the names under which they are shown. */
function propTexts(props: IndexedFile['props'] = {}): (readonly [label: string, text: string])[] {
  const labels = {
    title: t('Titre'),
    author: t('Auteur'),
    subject: t('Sujet'),
    keywords: t('Mots-clés'),
    creator: t('Application'),
    producer: t('Producteur PDF'),
  };
  const own = Object.entries(labels).map(([key, label]) => [label, props[key]] as const);
  const custom = isRecord(props.custom) ? Object.entries(props.custom) : [];
  return [...own, ...custom].flatMap(([label, text]) => (typeof text === 'string' && text ? [[label, text]] : []));
}

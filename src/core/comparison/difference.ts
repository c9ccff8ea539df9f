import type { Point, Rect } from '../geometry/geometry';
import { rangeText } from '../pages/combining/fileRange';

export const DIFF_KINDS = ['added', 'removed', 'changed', 'format'] as const;
/** What happened from the older version to the newer one. "format": the same words in another font or size. */
export type DiffKind = (typeof DIFF_KINDS)[number];

export interface CompareOptions {
  ignoreCase?: boolean;
  ignoreAccents?: boolean;
  /** Compares fonts and sizes too. */
  formatting?: boolean;
  /** The open document is the older version. */
  openIsOld?: boolean;
}

/** Where a difference is seen on a page of one version. */
export interface DiffPlace {
  /** From 0. */
  page: number;
  /** In page space: the lines of its words, or the bar where the other version has some. */
  rects: readonly Rect[];
  /** It is such a bar. */
  insertion?: true;
  /** Which way the feet of its letters point in page space, where its lines run up or down the page. */
  feet?: Point;
}

export interface Difference {
  kind: DiffKind;
  /** On each page on which it stands. None where that version has no page for it: see `wholePage`. */
  older: readonly DiffPlace[];
  newer: readonly DiffPlace[];
  /** Its words, cut to 600 letters. */
  before: string;
  after: string;
  /** The page stands in one version only. */
  wholePage?: true;
}

/** Two pages that were compared with each other, or one that has no counterpart. Pages count from 0. */
export interface PagePair {
  older: number | null;
  newer: number | null;
  status: 'added' | 'removed' | 'different' | 'identical';
  /** Ranks of its differences. One that runs over several pages belongs to each. */
  differences: readonly number[];
}

/** In words. */
export interface WordCounts {
  added: number;
  removed: number;
  formatted: number;
  identical: number;
}

/** What the open document has marked for redaction, and no report may tell. */
export interface MarkedWords {
  /** The ranks of the differences that would. */
  differences: readonly number[];
  /** Where the reference shows the same words, or others in their place. */
  reference: readonly DiffPlace[];
}

export interface CompareOutcome {
  /** In the order of the text. */
  differences: readonly Difference[];
  /** All pages of both versions, in their order. */
  pairs: readonly PagePair[];
  words: WordCounts;
  pageCount: { older: number; newer: number };
  options: CompareOptions;
  /** How many pages that the other version may have too show pictures without text: nothing is known of their differences. */
  textless?: number;
  /** Absent where nothing is marked. */
  marked?: MarkedWords;
}

/** What the open document has of a difference, and what the reference. */
export const sidesOf = ({ older, newer }: Difference, openIsOld = false) =>
  openIsOld ? { open: older, reference: newer } : { open: newer, reference: older };

/** The numbers of the pages on which a difference stands, such as "1-3, 5". */
export const pageNumbers = (places: readonly DiffPlace[]) =>
  rangeText([...new Set(places.map(({ page }) => page + 1))], 0);

/** Of each kind. */
export function countDifferences(differences: readonly Difference[]): Record<DiffKind, number> {
  const counts = { added: 0, removed: 0, changed: 0, format: 0 };
  for (const { kind } of differences) counts[kind]++;
  return counts;
}

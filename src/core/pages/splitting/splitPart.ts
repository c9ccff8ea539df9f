import { t } from '../../i18n';

/** A file that is made of some of the document's pages, which count from 1. */
export interface SplitPart {
  from: number;
  to: number;
  /** Where they are not all from the first to the last. */
  pages?: readonly number[];
  /** With its ".pdf". */
  name: string;
  /** Of an extraction by bookmarks: where the file goes, such as "Partie I/Chapitre 2". */
  folder?: string;
  /** Of an extraction by bookmarks: the title of the document. */
  title?: string;
}

/** A bookmark that aims at a page. */
export interface BookmarkEntry {
  page: number;
  title: string;
  /** 1 for the top. */
  level?: number;
  /** From the top. */
  parents?: readonly string[];
  /** How far below the upper edge of its page it aims, in points. Absent where nothing tells. */
  depth?: number;
}

export const levelOf = ({ level = 1 }: BookmarkEntry) => level;

/** Whether it gives a file of its own; without a `filter` all of the level do. */
export const isWanted = (entry: BookmarkEntry, level: number, filter: string) =>
  levelOf(entry) === level && entry.title.toLowerCase().includes(filter.trim().toLowerCase());

/** The levels that there are, from the top. */
export const levelsOf = (bookmarks: readonly BookmarkEntry[]) =>
  [...new Set(bookmarks.map(levelOf))].sort((a, b) => a - b);

/** This level, or else the first that there is: the bookmarks at the top may lead to no page. */
export function presentLevel(bookmarks: readonly BookmarkEntry[], level: number) {
  const levels = levelsOf(bookmarks);
  return levels.includes(level) ? level : (levels[0] ?? level);
}

export const partPages = ({ pages, from, to }: SplitPart): readonly number[] =>
  pages ?? Array.from({ length: to - from + 1 }, (_, index) => from + index);

/** For the user. */
export function pagesText({ from, to, pages }: SplitPart): string {
  if (from === to) return t('page {x}', { x: from });
  return pages ? t('{length} pages', { length: pages.length }) : t('pages {from} à {to}', { from, to });
}

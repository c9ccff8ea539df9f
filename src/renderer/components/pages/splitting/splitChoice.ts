// What the user chooses in the split dialog, and the cut that it comes to.
import type { PageBytes } from '../../../../core/pages/splitting/pageBytes';
import { type BookmarkEntry, isWanted } from '../../../../core/pages/splitting/splitPart';
import type { SplitMode, SplitNaming } from '../../../../core/pages/splitting/splitRanges';
import { t } from '../../../i18n';
import type { BookmarkChoice } from './BookmarkFields';
import { type FoundText, type TextQuestion, textKey } from './TextSearch';

export type SplitKind = 'every' | 'ranges' | 'cuts' | 'bookmarks' | 'parity' | 'size' | 'blanks' | 'text';

export interface SplitChoice extends BookmarkChoice, TextQuestion {
  kind: SplitKind;
  every: number;
  ranges: string;
  cuts: string;
  megabytes: number;
  /** The user gives the names. */
  named: boolean;
  naming: SplitNaming;
}

/** What has been found out about the pages so far. */
export interface Findings {
  blanks?: readonly number[];
  size?: PageBytes;
  text?: FoundText;
}

export function firstChoice(pageCount: number, baseName: string): SplitChoice {
  const half = Math.ceil(pageCount / 2);
  return {
    kind: 'every',
    every: Math.min(10, Math.max(1, half)),
    ranges: pageCount > 1 ? `1-${half}, ${half + 1}-${pageCount}` : '1',
    cuts: pageCount > 2 ? `${half + 1}` : '2',
    level: 1,
    filter: '',
    megabytes: 5,
    text: '',
    caseSensitive: false,
    named: false,
    naming: { prefix: t('{baseName} - partie ', { baseName }), suffix: '', digits: 0, start: 1, step: 1 },
  };
}

export const chosenBookmarks = (bookmarks: readonly BookmarkEntry[], { level, filter }: SplitChoice) =>
  bookmarks.filter(entry => isWanted(entry, level, filter));

/** Null as long as the pages have not been looked at for it. */
export function splitMode(
  choice: SplitChoice,
  bookmarks: readonly BookmarkEntry[],
  { blanks, size, text }: Findings,
): SplitMode | null {
  switch (choice.kind) {
    case 'every':
      return { kind: 'every', n: choice.every };
    case 'ranges':
    case 'cuts':
      return { kind: choice.kind, text: choice[choice.kind] };
    case 'bookmarks':
      return { kind: 'bookmarks', starts: chosenBookmarks(bookmarks, choice) };
    case 'parity':
      return { kind: 'parity' };
    case 'size':
      return size ? { kind: 'size', maxBytes: choice.megabytes * 1024 ** 2, pageBytes: size } : null;
    case 'blanks':
      return blanks ? { kind: 'blanks', blanks } : null;
    case 'text':
      return text?.key === textKey(choice) ? { kind: 'starts', pages: text.pages, label: choice.text } : null;
  }
}

/** The other parts are named after what they hold. */
export const isNumbered = ({ kind }: SplitChoice) => kind !== 'bookmarks' && kind !== 'parity';

import { t } from '../i18n';
import { presentPages, rangeError } from '../pages/parsePageRange';

/** Which pages of a file are worked on, as typed: "3-7, 10-" without "5". */
export interface BatchRange {
  /** All when it is blank. */
  pages: string;
  except: string;
}

export const batchRangeValid = ({ pages, except }: BatchRange) => !rangeError(pages) && !rangeError(except);

export const batchRangeEmpty = (range: BatchRange | undefined) => !range?.pages.trim() && !range?.except.trim();

/** From 1, in the order typed. None when the file has none of them; null for a text that can't be read. */
export function batchRangePages({ pages, except }: BatchRange, pageCount: number): number[] | null {
  const chosen = presentPages(pages.trim() || '1-', pageCount);
  const excluded = presentPages(except, pageCount);
  if (!chosen || !excluded) return null;
  const left = new Set(chosen);
  for (const page of excluded) left.delete(page);
  return [...left];
}

/** "pages 3-7, sauf 5"; empty for all pages. */
export function describeBatchRange(range: BatchRange): string {
  if (batchRangeEmpty(range)) return '';
  const [typed, except] = [range.pages.trim(), range.except.trim()];
  const pages = typed ? t('pages {pages}', { pages: typed }) : t('toutes les pages');
  return except ? t('{pages}, sauf {except}', { pages, except }) : pages;
}

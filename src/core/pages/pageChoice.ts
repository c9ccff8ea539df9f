// "Which pages?" as every dialog asks it. Pages count from 1 here.
import { t } from '../i18n';
import { readPages } from './parsePageRange';

export type Which = 'all' | 'current' | 'selected' | 'range';
export type Parity = 'all' | 'odd' | 'even';

/** A dialog may have further choices of its own, whose pages it knows itself. */
export interface PageChoice<More extends string = never> {
  which: Which | More;
  /** As typed, "1-3, 8-". It stays while another choice holds. */
  range: string;
  parity: Parity;
}

/** What there is to choose from. */
export interface PageOffer {
  pageCount: number;
  current: number;
  selected: readonly number[];
}

export interface ChosenPages {
  /** Those of a range in the order typed. */
  pages: readonly number[];
  /** What is wrong with the range. */
  error: string | null;
  /** Why nothing can be done with them. */
  refusal: string | null;
}

/** Of a dialog's own choices it knows no pages. */
export function chosenPages(choice: PageChoice<string>, { pageCount, current, selected }: PageOffer): ChosenPages {
  const { which, range, parity } = choice;
  const read = which === 'range' ? readPages(range, pageCount) : { pages: [], error: null };
  const all = () => Array.from({ length: pageCount }, (_, index) => index + 1);
  const base = which === 'all' ? all() : which === 'current' ? [current] : which === 'selected' ? selected : read.pages;
  const pages = inParity(base, parity);
  const none = pages.length === 0 ? t('Aucune page n’est choisie.') : null;
  return { pages, error: read.error, refusal: read.error ? t('La plage de pages est à corriger.') : none };
}

export const inParity = (pages: readonly number[], parity: Parity) =>
  parity === 'all' ? pages : pages.filter(page => (page % 2 === 1) === (parity === 'odd'));

// "Which pages?" as every dialog asks it. Pages count from 1 here.
import { t } from '../i18n';
import { parsePageList, readSpans } from './parsePageRange';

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
  /** More pages may come, or they are not counted yet: a range can name others too. */
  grows?: boolean;
}

export interface ChosenPages {
  /** The pages, those of a range in the order typed. */
  pages: readonly number[];
  /** What is wrong with the range. */
  error: string | null;
  /** Why nothing can be done with them. */
  refusal: string | null;
}

/** Of a dialog's own choices it knows no pages. */
export function chosenPages(choice: PageChoice<string>, offer: PageOffer): ChosenPages {
  const { pageCount, current, selected, grows } = offer;
  const { which, range, parity } = choice;
  const read =
    which !== 'range'
      ? { pages: [], error: null }
      : grows
        ? readPresent(range, pageCount)
        : parsePageList(range, pageCount);
  const base =
    which === 'all' ? upTo(pageCount) : which === 'current' ? [current] : which === 'selected' ? selected : read.pages;
  const pages = inParity(base, parity);
  const isNone = grows ? which === 'range' && !range.trim() : pages.length === 0;
  const none = isNone ? t('Aucune page n’est choisie.') : null;
  return { pages, error: read.error, refusal: read.error ? t('Corrigez les pages indiquées.') : none };
}

const upTo = (pageCount: number) => Array.from({ length: pageCount }, (_, index) => index + 1);

/** The pages of a range that are there. */
function readPresent(range: string, pageCount: number) {
  const { spans, error } = readSpans(range, Number.POSITIVE_INFINITY);
  return { pages: upTo(pageCount).filter(page => spans.some(([from, to]) => page >= from && page <= to)), error };
}

export const inParity = (pages: readonly number[], parity: Parity) =>
  parity === 'all' ? pages : pages.filter(page => (page % 2 === 1) === (parity === 'odd'));

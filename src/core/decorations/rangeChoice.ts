// The pages of a header, a watermark or an overlay, as a dialog asks for them.
import { chosenPages, type PageChoice } from '../pages/pageChoice';
import type { PageSpan } from '../pages/pageSpan';
import { readSpans } from '../pages/parsePageRange';
import { type PageRange, rangeOfSpans, type Span, spansOf } from './pageRange';

const END = Number.POSITIVE_INFINITY;

/** "1-3, 8-", without the parity. */
export const spanText = (range: PageRange) =>
  spansOf(range)
    .map(({ from, to }) => [Math.max(1, from), to] as const)
    .map(([from, to]) => (to <= 0 ? `${from}-` : from === to ? from : `${from}-${to}`))
    .join(', ');

export function choiceOf(range: PageRange): PageChoice {
  const text = spanText(range);
  const isAll = text === '1-';
  return { which: isAll ? 'all' : 'range', range: isAll ? '' : text, parity: range.parity ?? 'all' };
}

/**
 * A range may name pages that are not there yet, and "8-" goes to wherever the end will be. Null while it can't be
 * read.
 */
export function rangeOf({ which, range, parity }: PageChoice): PageRange | null {
  const spans = which === 'all' ? [[1, END] as const] : readSpans(range, END).spans;
  return rangeOfSpans(joined(spans), parity === 'all' ? undefined : parity);
}

/** Why a choice gives no range. */
export const rangeRefusal = (choice: PageChoice) =>
  chosenPages(choice, { pageCount: 0, current: 0, selected: [], grows: true }).refusal;

/** In the order of the document, and as few as can be: an older version reads only the first. */
function joined(spans: readonly PageSpan[]): Span[] {
  const apart: [from: number, to: number][] = [];
  for (const [from, to] of spans.toSorted(([one], [other]) => one - other)) {
    const last = apart.at(-1);
    if (last && from <= last[1] + 1) last[1] = Math.max(last[1], to);
    else apart.push([from, to]);
  }
  return apart.map(([from, to]) => ({ from, to: to === END ? 0 : to }));
}

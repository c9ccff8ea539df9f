// The pages that a combination takes of one file, as the user types them or picks them with clicks.
import { t } from '../../i18n';
import { parsePageRange, rangeError } from '../parsePageRange';

/** From 0, in the order typed; all for a blank range. Null when it can't be read, or names a page that the file lacks. */
export const chosenIndices = (range: string, pageCount: number): number[] | null =>
  range.trim()
    ? (parsePageRange(range, pageCount)?.map(page => page - 1) ?? null)
    : Array.from({ length: pageCount }, (_, index) => index);

/** The text for pages that count from 1; empty for all of them in their order. */
export function rangeText(pages: readonly number[], pageCount: number): string {
  const runs: [first: number, last: number][] = [];
  for (const page of pages) {
    const run = runs.at(-1);
    if (run?.[1] === page - 1) run[1] = page;
    else runs.push([page, page]);
  }
  const [run] = runs;
  if (runs.length === 1 && run?.[0] === 1 && run[1] === pageCount) return '';
  return runs.map(([first, last]) => (first === last ? first : `${first}-${last}`)).join(', ');
}

/** Takes a page, or leaves it out. Null when the range can't be read, and when no page would be left. */
export function togglePageInRange(range: string, pageCount: number, page: number): string | null {
  const chosen = chosenIndices(range, pageCount)?.map(index => index + 1);
  if (!chosen || page < 1 || page > pageCount) return null;
  const others = chosen.filter(other => other !== page);
  if (others.length === chosen.length) others.splice(others.findLastIndex(other => other < page) + 1, 0, page);
  return others.length ? rangeText(others, pageCount) : null;
}

/** Of all pages of a file, those of its range. A range that can't be read is an error, which names the file. */
export function pagesInRange<Page>({ name, range = '' }: { name: string; range?: string }, pages: readonly Page[]) {
  const indices = chosenIndices(range, pages.length);
  if (!indices) {
    const wrong = t('Étendue incompréhensible pour « {name} ».', { name });
    throw new Error(`${wrong} ${rangeError(range, pages.length)}`);
  }
  return indices.flatMap(index => pages[index] ?? []);
}

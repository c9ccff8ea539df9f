import { unlessAborted } from '../workers/unlessAborted';
import type { ProcessWatch } from './fileInWork';
import type { BatchWatch, TakenNumbers } from './runBatch';

/**
 * How many pages, from the first one on, may have their numbers after a run in which files ended so. Nothing stands of a
 * file that failed: behind the last other one, its numbers are free again, and the next run leaves no gap.
 */
export const pagesNumbered = (ends: Iterable<object & { state: string; numbered?: TakenNumbers }>) =>
  Math.max(
    0,
    ...Array.from(ends, ({ state, numbered }) =>
      numbered && state !== 'failed' ? numbered.before + numbered.pages : 0,
    ),
  );

/**
 * Gives the pages of files numbers that go on by the order of the list. The files are built side by side: each waits only
 * until those before it know how many pages they have.
 */
export function numberInOrder(
  count: number,
  { signal, claimNumbers = async from => from, onNumbered }: Pick<BatchWatch, 'signal' | 'claimNumbers' | 'onNumbered'>,
) {
  const taken = new Map<number, { numbered: TakenNumbers; kept: Promise<void> }>();
  const starts = Array.from({ length: count + 1 }, () => {
    let tell = (_pagesBefore: number) => {};
    const told = new Promise<number>(resolve => {
      tell = resolve;
    });
    return { told, tell };
  });
  starts[0]?.tell(0);
  const startOf = (index: number) => starts[index]?.told ?? Promise.resolve(0);

  function take(index: number, numbered: TakenNumbers) {
    const kept = (async () => onNumbered?.(index, numbered))();
    // Whoever writes the file hears of a failure.
    kept.catch(() => {});
    taken.set(index, { numbered, kept });
    starts[index + 1]?.tell(numbered.before + numbered.pages);
  }

  return {
    /** Of one file. */
    numberPages(index: number): NonNullable<ProcessWatch['numberPages']> {
      let own: TakenNumbers | undefined;
      return async (pages, isAll = true) => {
        const from = own ? own.before + own.pages : await unlessAborted(signal, startOf(index));
        const before = pages ? await claimNumbers(from, pages) : from;
        if (pages) {
          const first = own?.before ?? before;
          own = { before: first, pages: before + pages - first };
        }
        if (isAll && own) take(index, own);
        return before;
      };
    },
    /** The numbers that the file has taken. No other file of this run gets them, whatever becomes of it. */
    takenBy: (index: number) => taken.get(index)?.numbered,
    /** Before anything with these numbers is written. */
    whenKept: async (index: number) => taken.get(index)?.kept,
    /** A file that has taken none leaves no gap. */
    async end(index: number) {
      if (!taken.has(index)) starts[index + 1]?.tell(await startOf(index));
    },
  };
}

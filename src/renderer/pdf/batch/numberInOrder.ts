import { unlessAborted } from '../workers/unlessAborted';
import type { ProcessWatch } from './fileInWork';
import type { BatchWatch, NumberedPages } from './runBatch';

/**
 * Gives the pages of files numbers that go on by the order of the list. The files are built side by side: each waits only
 * until those before it know how many pages they have.
 */
export function numberInOrder(count: number, { signal, onNumbered }: Pick<BatchWatch, 'signal' | 'onNumbered'>) {
  const taken = new Map<number, NumberedPages>();
  const starts = Array.from({ length: count + 1 }, () => {
    let tell = (_pagesBefore: number) => {};
    const told = new Promise<number>(resolve => {
      tell = resolve;
    });
    return { told, tell };
  });
  starts[0]?.tell(0);
  const startOf = (index: number) => starts[index]?.told ?? Promise.resolve(0);

  async function take(index: number, numbered: NumberedPages) {
    taken.set(index, numbered);
    // Only this file waits for what is told of it.
    starts[index + 1]?.tell(numbered.before + numbered.pages);
    await onNumbered?.(index, numbered);
  }

  return {
    /** Of one file. */
    numberPages(index: number): NonNullable<ProcessWatch['numberPages']> {
      let own = 0;
      return async (pages, isAll = true) => {
        const before = own;
        own += pages;
        const start = await unlessAborted(signal, startOf(index));
        if (isAll && own) await take(index, { before: start, pages: own });
        return start + before;
      };
    },
    /** They are gone, whatever becomes of the file. */
    takenBy: (index: number) => taken.get(index),
    /** A file that has taken none leaves no gap. */
    async end(index: number) {
      if (!taken.has(index)) starts[index + 1]?.tell(await startOf(index));
    },
  };
}

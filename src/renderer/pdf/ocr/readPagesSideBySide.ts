import type { PageRef } from '../../../core/document/pageRef';

/** As many pages as can be read side by side. */
export const pagesAtATime = () => Math.max(Math.min(navigator.hardwareConcurrency, 8), 1);

interface Reading<Read> {
  /** In the order of the pages, by their ids. */
  read: Map<string, Read>;
  /** The pages that failed, with the reason, in their order. */
  failed: Map<string, unknown>;
  stopped: boolean;
}

/** Reads several pages at a time. One that fails, or a stop, loses nothing of the others. */
export async function readPagesSideBySide<Read>(
  pages: readonly PageRef[],
  read: (page: PageRef) => Promise<Read>,
  {
    signal,
    onPage = () => {},
    atATime = pagesAtATime(),
  }: { signal?: AbortSignal; onPage?(done: number): void; atATime?: number } = {},
): Promise<Reading<Read>> {
  const results = new Map<string, Read>();
  const failures = new Map<string, unknown>();
  let [next, done] = [0, 0];

  async function readOn() {
    for (let page = pages[next++]; page && !signal?.aborted; page = pages[next++]) {
      try {
        results.set(page.id, await read(page));
      } catch (error) {
        if (!signal?.aborted) failures.set(page.id, error);
      }
      onPage(++done);
    }
  }
  await Promise.all(Array.from({ length: atATime }, readOn));

  const inOrder = <Value>(found: ReadonlyMap<string, Value>) =>
    new Map(pages.flatMap(({ id }) => (found.has(id) ? [[id, found.get(id) as Value] as const] : [])));
  return { read: inOrder(results), failed: inOrder(failures), stopped: !!signal?.aborted };
}

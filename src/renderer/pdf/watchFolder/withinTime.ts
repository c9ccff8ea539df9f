import type { FileWatch } from '../batch/fileInWork';
import { unlessAborted } from '../workers/unlessAborted';

export const MINUTE = 60_000;

/** How long a file may be on its way, also to a slow network folder. */
export const transferTime = (bytes: number) => 2 * MINUTE + bytes / 500;

/** Ends work, with `tooLong`, once it has told no new step for so many milliseconds, whether it hears of its end or not. */
export async function withinTime<Result>(
  { signal: given, onStep }: FileWatch,
  ms: number,
  tooLong: () => string,
  work: (watch: FileWatch) => Promise<Result>,
): Promise<Result> {
  given.throwIfAborted();
  const late = new AbortController();
  const signal = AbortSignal.any([given, late.signal]);
  const wait = () => setTimeout(() => late.abort(new Error(tooLong())), ms);
  let patience = wait();
  let latest = '';
  const watch = {
    signal,
    onStep(text: string) {
      if (signal.aborted) return;
      if (text !== latest) {
        clearTimeout(patience);
        patience = wait();
      }
      latest = text;
      onStep(text);
    },
  };
  try {
    return await unlessAborted(signal, work(watch));
  } finally {
    clearTimeout(patience);
  }
}

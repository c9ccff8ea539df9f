const MOST_AT_ONCE = 2;

let running = 0;
const waiting: (() => void)[] = [];

/** Runs two at a time, the others in the order in which they came. What `signal` ends before its turn is never begun. */
export async function queued<Result>(signal: AbortSignal, work: () => Promise<Result>): Promise<Result> {
  if (running < MOST_AT_ONCE) running++;
  else await new Promise<void>(begin => waiting.push(begin));
  try {
    signal.throwIfAborted();
    return await work();
  } finally {
    // Whoever is next takes over the place.
    const begin = waiting.shift();
    if (begin) begin();
    else running--;
  }
}

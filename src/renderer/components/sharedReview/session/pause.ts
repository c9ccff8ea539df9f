/** Ends early when the page comes into sight, or when there is nothing left to wait for. */
export const pause = (ms: number, signal: AbortSignal) =>
  new Promise<void>(resolve => {
    const waiting = new AbortController();
    const { signal: whileWaiting } = waiting;
    const timer = setTimeout(end, ms);
    function end() {
      clearTimeout(timer);
      waiting.abort();
      resolve();
    }
    if (signal.aborted) return end();
    signal.addEventListener('abort', end, { signal: whileWaiting });
    document.addEventListener('visibilitychange', () => document.hidden || end(), { signal: whileWaiting });
  });

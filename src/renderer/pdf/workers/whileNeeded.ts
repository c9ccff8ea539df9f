const PATIENCE_MS = 180_000;

/**
 * For what takes long to start, and much memory: `end` is called when it was not needed for a while. Gives what tells that
 * it is: as long as some work goes on, and for its patience after that.
 */
export function whileNeeded(end: () => void) {
  let users = 0;
  let neededUntil = 0;
  let ending: ReturnType<typeof setTimeout> | undefined;
  return async function during<Answer>(work: () => Promise<Answer>, patienceMs = PATIENCE_MS): Promise<Answer> {
    clearTimeout(ending);
    users++;
    try {
      return await work();
    } finally {
      neededUntil = Math.max(neededUntil, performance.now() + patienceMs);
      if (--users === 0) ending = setTimeout(end, neededUntil - performance.now());
    }
  };
}

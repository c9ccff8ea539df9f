const LOCK = 'ostrel.bates';

/** Jobs follow each other in all tabs: only then each can know which numbers are given. */
export async function afterOtherJobs<Result>(
  signal: AbortSignal,
  onWait: () => void,
  work: () => Promise<Result>,
): Promise<Result> {
  const { held = [] } = await navigator.locks.query();
  if (held.some(({ name }) => name === LOCK)) onWait();
  // A tab that ends gives it back.
  return navigator.locks.request(LOCK, { signal }, work);
}

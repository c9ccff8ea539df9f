/** Jobs of one plan follow each other in all tabs: the next one goes on where the last has ended. */
export async function afterOthersOfPlan<Result>(
  plan: string,
  signal: AbortSignal,
  onWait: () => void,
  work: () => Promise<Result>,
): Promise<Result> {
  const name = `ostrel.bates ${plan}`;
  const { held = [] } = await navigator.locks.query();
  if (held.some(lock => lock.name === name)) onWait();
  // A tab that ends gives it back.
  return navigator.locks.request(name, { signal }, work);
}

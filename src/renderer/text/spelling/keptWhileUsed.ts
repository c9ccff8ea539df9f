/** Loads what is asked for by a key, and lets it go once nobody has asked for it for a while. */
export function keptWhileUsed<Kept>(load: (key: string) => Promise<Kept>, idleMs: number) {
  const kept = new Map<string, { loading: Promise<Kept>; timer: ReturnType<typeof setTimeout> }>();

  function forget(key: string) {
    clearTimeout(kept.get(key)?.timer);
    kept.delete(key);
  }

  function get(key: string) {
    const known = kept.get(key);
    clearTimeout(known?.timer);
    const loading = known?.loading ?? load(key);
    kept.set(key, { loading, timer: setTimeout(() => kept.delete(key), idleMs) });
    // What could not be loaded is tried again at the next question.
    if (!known) loading.catch(() => kept.get(key)?.loading === loading && forget(key));
    return loading;
  }

  return { get, forget };
}

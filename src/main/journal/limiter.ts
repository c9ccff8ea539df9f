export type Limiter = (key: unknown, nowMs?: number) => boolean;

/** Lets so many entries of each key pass within the window. Those refused do not lengthen the refusal. */
export function createLimiter(count: number, windowMs: number): Limiter {
  const passed = new Map<unknown, number[]>();
  // The system's clock can be set back, this one can't.
  return (key, nowMs = performance.now()) => {
    const recent = (passed.get(key) ?? []).filter(time => nowMs - time < windowMs);
    const passes = recent.length < count;
    if (passes) recent.push(nowMs);
    passed.set(key, recent);
    return passes;
  };
}

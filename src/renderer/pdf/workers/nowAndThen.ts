/** A message for each page would hold up a long document, and nobody reads so fast. */
const BETWEEN_MS = 100;

/** Tells how far a worker is: at the beginning, at the end, and ten times a second. */
export function nowAndThen<More extends unknown[]>(tell: (done: number, total: number, ...more: More) => void) {
  let toldAt = 0;
  return (done: number, total: number, ...more: More) => {
    if (done > 0 && done < total && performance.now() - toldAt < BETWEEN_MS) return;
    toldAt = performance.now();
    tell(done, total, ...more);
  };
}

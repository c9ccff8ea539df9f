/** In points, unless the paragraph has another. */
export const TAB_INTERVAL = 36;

/** The first stop beyond a position. */
export function nextTabStop(position: number, interval: number): number {
  const step = Math.max(1, interval);
  return (Math.floor(position / step + 0.000001) + 1) * step;
}

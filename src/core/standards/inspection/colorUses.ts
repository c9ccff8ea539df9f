import type { Listener } from './walkDrawings';

/** Not there yet: what is painted in which colours. */
export function createColorUses(): Listener {
  return {};
}

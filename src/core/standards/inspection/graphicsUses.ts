import type { Listener } from './walkDrawings';

/** Not there yet: how the contents are written. */
export function createGraphicsUses(): Listener {
  return {};
}

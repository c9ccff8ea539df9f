import type { Listener } from './walkDrawings';

/** Not there yet: which content is marked for the tags. */
export function createMarkUses(): Listener {
  return {};
}

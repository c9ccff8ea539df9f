import type { Listener } from './walkDrawings';

/** Not there yet: what each font shows. */
export function createFontUses(): Listener {
  return {};
}

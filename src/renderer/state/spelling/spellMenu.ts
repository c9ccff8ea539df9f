import type { SpelledWord, SpellMenu } from '../../../bridge/spelling';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** A hard word takes half a second. */
const PATIENCE_MS = 1500;

/** What offers other words for a misspelt one; null until somebody types. */
export const spellMenu = defineSlice({ menu: null as SpellMenu | null });

/** For a menu that the page draws itself: the misspelt word under a point of the window. */
export function spelledAt(app: AppWindow, x: number, y: number): Promise<SpelledWord | null> {
  const word = app.get(spellMenu).menu?.at(x, y);
  const tooLate = new Promise<null>(resolve => setTimeout(resolve, PATIENCE_MS, null));
  return word ? Promise.race([word.catch(() => null), tooLate]) : Promise.resolve(null);
}

import { setForegroundWindow } from '../../../system/windows/anyWindow';
import { library, type WindowsCall } from '../calls/library';
import { type MenuEntry, wake } from './request';

const user32 = library('user32.dll');
const createMenu: () => number = user32.func('intptr_t __stdcall CreatePopupMenu()');
const append = user32.func('bool __stdcall AppendMenuW(intptr_t menu, uint32 how, uintptr_t id, str16 label)');
const track: WindowsCall = user32.func(
  'int __stdcall TrackPopupMenu(intptr_t menu, uint32 how, int x, int y, int reserved, intptr_t window, void *area)',
);
const destroy = user32.func('bool __stdcall DestroyMenu(intptr_t menu)');
/** Closes the menu that is open. */
export const endMenu: () => boolean = user32.func('bool __stdcall EndMenu()');

const GREY = 1;
const SEPARATOR = 0x800;
/** Both buttons choose; the entry is returned, and no message tells of it. */
const HOW = 0x2 | 0x80 | 0x100;

/** Shows a menu until the user has chosen, and returns the `id` of the entry, or 0. */
export function chooseFromMenu(entries: readonly MenuEntry[], window: number, x: number, y: number): number {
  const menu = createMenu();
  for (const { id, label, enabled } of entries) {
    // "&" would underline what follows, and a tab begins a column.
    const shown = label.replaceAll('&', '&&').replaceAll('\t', ' ');
    append(menu, label ? (enabled ? 0 : GREY) : SEPARATOR, id, shown);
  }
  // Otherwise a click beside the menu doesn't close it, and the next one closes at once.
  setForegroundWindow(window);
  const chosen = track(menu, HOW, x, y, 0, window, null);
  wake(window, 0);
  destroy(menu);
  return chosen;
}

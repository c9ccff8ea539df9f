import { currentThread, destroyWindow, foregroundWindow, setForegroundWindow } from '../../../system/windows/anyWindow';
import { letOthersToFront } from '../../../system/windows/foreground';
import { library, type WindowsCall } from './library';

const user32 = library('user32.dll');
const isHung: (window: number) => boolean = user32.func('bool __stdcall IsHungAppWindow(intptr_t window)');
const threadOf: (window: number, process: null) => number = user32.func(
  'uint32 __stdcall GetWindowThreadProcessId(intptr_t window, void *process)',
);
const shareInput: (own: number, other: number, share: boolean) => boolean = user32.func(
  'bool __stdcall AttachThreadInput(uint32 own, uint32 other, bool share)',
);
const createWindow: WindowsCall = user32.func(
  'intptr_t __stdcall CreateWindowExW(uint32 extra, str16 kind, str16 title, uint32 style, int x, int y, int width, int height, intptr_t owner, intptr_t menu, intptr_t instance, void *data)',
);
const showWindow: (window: number, how: number) => boolean = user32.func(
  'bool __stdcall ShowWindow(intptr_t window, int how)',
);
const WS_EX_TOOLWINDOW = 0x80;
const WS_EX_NOACTIVATE = 0x8000000;
const WS_POPUP = 0x80000000;
const WS_OVERLAPPEDWINDOW = 0xcf0000;
const SW_SHOWNORMAL = 1;
const OUT_OF_SIGHT = -32000;

/**
 * The core starts this process hidden, so that no console comes up. Windows hides its first window with a title bar too,
 * whoever opens it: this empty one takes the place of a dialog.
 */
export function spendHiddenWindow() {
  const style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE;
  const place = [OUT_OF_SIGHT, OUT_OF_SIGHT, 0, 0];
  const window = createWindow(style, 'STATIC', null, WS_OVERLAPPEDWINDOW, ...place, 0, 0, 0, null);
  showWindow(window, SW_SHOWNORMAL);
  destroyWindow(window);
}

/**
 * Lets the window come to the front that another program opens next; otherwise only its button in the task bar flashes.
 * Windows allows this to the program with the keyboard alone. That is the browser, where the user has just clicked: a window
 * that is never shown takes the keyboard from it, and gives it back.
 */
export function letNextToFront() {
  const front = foregroundWindow();
  if (!front || isHung(front)) return;
  const own = currentThread();
  const other = threadOf(front, null);
  const window = createWindow(WS_EX_TOOLWINDOW, 'STATIC', null, WS_POPUP, 0, 0, 0, 0, 0, 0, 0, null);
  shareInput(own, other, true);
  setForegroundWindow(window);
  shareInput(own, other, false);
  letOthersToFront();
  setForegroundWindow(front);
  destroyWindow(window);
}

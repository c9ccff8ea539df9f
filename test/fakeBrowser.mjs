// Has windows as those of the browser, and opens another one whenever its thread gets the message OPEN.
import { writeSync } from 'node:fs';
import koffi from 'koffi';

const user32 = koffi.load('user32.dll');
// The layout has to match that of Windows: extra covers the two counts of extra bytes, and handles
// the instance, icon, cursor and background brush.
koffi.struct('WNDCLASSW', {
  style: 'uint32',
  procedure: 'void *',
  extra: 'int64',
  handles: koffi.array('intptr_t', 4),
  menu: 'str16',
  name: 'str16',
});
// rest covers what follows wide, up to the pointer's place. It needs its full size, because
// GetMessageW fills the whole struct and DispatchMessageW gets it back.
koffi.struct('MSG', { window: 'intptr_t', message: 'uint32', wide: 'uintptr_t', rest: koffi.array('int64', 3) });
const registerClass = user32.func('uint16 __stdcall RegisterClassW(WNDCLASSW *kind)');
const createWindow = user32.func(
  'intptr_t __stdcall CreateWindowExW(uint32, str16 kind, str16 title, uint32 style, int x, int y, int width, int height, intptr_t, intptr_t, intptr_t, intptr_t)',
);
const showWindow = user32.func('bool __stdcall ShowWindow(intptr_t window, int how)');
const isVisible = user32.func('bool __stdcall IsWindowVisible(intptr_t window)');
const getWindowRect = user32.func('bool __stdcall GetWindowRect(intptr_t window, _Out_ int32 *rect)');
const getWindowText = user32.func('int __stdcall GetWindowTextW(intptr_t window, _Out_ void *text, int length)');
const setTimer = user32.func('uintptr_t __stdcall SetTimer(intptr_t window, uintptr_t id, uint32 time, void *)');
const getMessage = user32.func('int __stdcall GetMessageW(_Out_ MSG *message, intptr_t, uint32, uint32)');
const dispatchMessage = user32.func('intptr_t __stdcall DispatchMessageW(MSG *message)');
const getSystemMenu = user32.func('intptr_t __stdcall GetSystemMenu(intptr_t window, bool asItWas)');
const trackMenu = user32.func(
  'int __stdcall TrackPopupMenu(intptr_t menu, uint32 flags, int x, int y, int, intptr_t window, void *)',
);
const notify = user32.func('void __stdcall NotifyWinEvent(uint32 event, intptr_t window, int32, int32)');
const currentThread = koffi.load('kernel32.dll').func('uint32 __stdcall GetCurrentThreadId()');

const OPEN = 0x8000;
const WM_CLOSE = 0x10;
const WM_NCRBUTTONUP = 0xa5;
const WS_OVERLAPPEDWINDOW = 0xcf0000;
const SW_SHOWNORMAL = 1;
const TPM_RETURNCMD = 0x100;
const MENU_OPENED = 0x4;
const DESTROYED = 0x8001;
const SHOWN = 0x8002;
const HIDDEN = 0x8003;
const MOVED = 0x800b;
const RENAMED = 0x800c;

const windows = new Map();
/** Windows itself tells whoever listens; Wine 8 does not. */
function tellChanges() {
  // Compares each window with what the last turn saw. A window just opened has an empty record, so
  // its place, title and visibility all count as changed and are announced.
  for (const [window, before] of windows) {
    // The two calls below fill these. 200 bytes hold the 100 UTF-16 units that GetWindowTextW may
    // write.
    const [rect, text] = [[0, 0, 0, 0], Buffer.alloc(200)];
    getWindowRect(window, rect);
    getWindowText(window, text, 100);
    const now = { visible: isVisible(window), place: rect.join(), title: text.toString() };
    windows.set(window, now);
    if (now.place !== before.place) notify(MOVED, window, 0, 0);
    if (now.title !== before.title) notify(RENAMED, window, 0, 0);
    if (now.visible !== before.visible) notify(now.visible ? SHOWN : HIDDEN, window, 0, 0);
  }
}

const name = 'Chrome_WidgetWin_1';
registerClass({ procedure: user32.symbol('DefWindowProcW'), handles: [0, 0, 0, 0], name });
// A timer without a window sends its messages to this thread. They wake getMessage about every 10
// ms, so tellChanges runs even when nothing else arrives.
setTimer(0, 0, 10, null);
// Tells the reader which thread to send OPEN to. It is written synchronously, as the loop below
// doesn't give the thread back to Node.js.
writeSync(1, `${process.pid} ${currentThread()}\n`);
/** @type {{ window?: number, message?: number }} */
let message = {};
// GetMessageW gives 0 for WM_QUIT and -1 for an error, and either ends the loop.
for (; getMessage(message, 0, 0, 0) > 0; message = {}) {
  const { window } = message;
  if (message.message === OPEN) {
    const opened = createWindow(0, name, 'Page', WS_OVERLAPPEDWINDOW, 100, 100, 600, 400, 0, 0, 0, 0);
    windows.set(opened, {});
    showWindow(opened, SW_SHOWNORMAL);
  }
  if (message.message === WM_NCRBUTTONUP) {
    // Told before trackMenu, which returns only once the menu has closed.
    notify(MENU_OPENED, window, 0, 0);
    // With TPM_RETURNCMD the result is the number of the chosen command, or 0 if the menu closed
    // without a choice. The command is printed, not carried out.
    const chosen = trackMenu(getSystemMenu(window, false), TPM_RETURNCMD, 150, 110, 0, window, null);
    writeSync(1, `menu closed: ${chosen}\n`);
  }
  // The delete is true once for a window opened here, so DESTROYED is told a single time, and
  // tellChanges no longer asks about it. The window itself goes in dispatchMessage, by the default
  // procedure.
  if (message.message === WM_CLOSE && windows.delete(window)) notify(DESTROYED, window, 0, 0);
  tellChanges();
  dispatchMessage(message);
}

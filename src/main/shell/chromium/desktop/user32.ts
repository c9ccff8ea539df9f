import koffi from 'koffi';
import { currentThread } from '../../../system/windows/anyWindow';

export * from '../../../system/windows/anyWindow';

/** The calls of Windows that move its windows about. A handle is a number, as in `windowArranger.ts`. */
const user32 = koffi.load('user32.dll');

const point = koffi.struct('POINT', { x: 'int32', y: 'int32' });
const rect = koffi.struct('RECT', { left: 'int32', top: 'int32', right: 'int32', bottom: 'int32' });
koffi.struct('MSG', {
  window: 'intptr_t',
  message: 'uint32',
  wide: 'uintptr_t',
  large: 'intptr_t',
  time: 'uint32',
  at: point,
});
koffi.struct('WNDCLASSW', {
  style: 'uint32',
  procedure: 'void *',
  classExtra: 'int32',
  windowExtra: 'int32',
  instance: 'intptr_t',
  icon: 'intptr_t',
  cursor: 'intptr_t',
  background: 'intptr_t',
  menu: 'str16',
  name: 'str16',
});
koffi.struct('PAINTSTRUCT', {
  context: 'intptr_t',
  erase: 'int32',
  place: rect,
  reserved: koffi.array('uint8', 40),
});
const enumProc = koffi.proto('bool __stdcall EnumProc(intptr_t window, intptr_t data)');
const eventProc = koffi.proto(
  'void __stdcall EventProc(intptr_t hook, uint32 event, intptr_t window, int32 object, int32 child, uint32 thread, uint32 time)',
);

interface Point {
  x: number;
  y: number;
}
/** In pixels of the screen. */
export interface ScreenRect {
  left: number;
  top: number;
  right: number;
  bottom: number;
}
export interface Message {
  window: number;
  message: number;
  at: Point;
}

export const isMinimized: (window: number) => boolean = user32.func('bool __stdcall IsIconic(intptr_t window)');
export const isMaximized: (window: number) => boolean = user32.func('bool __stdcall IsZoomed(intptr_t window)');
/** Does not wait for the window's process, which may hang. */
export const showWindow: (window: number, how: number) => boolean = user32.func(
  'bool __stdcall ShowWindowAsync(intptr_t window, int how)',
);
export const setWindowText: (window: number, text: string) => boolean = user32.func(
  'bool __stdcall SetWindowTextW(intptr_t window, str16 text)',
);
export const getWindowLong: (window: number, index: number) => number = user32.func(
  'intptr_t __stdcall GetWindowLongPtrW(intptr_t window, int index)',
);
export const setWindowLong: (window: number, index: number, value: number) => number = user32.func(
  'intptr_t __stdcall SetWindowLongPtrW(intptr_t window, int index, intptr_t value)',
);
const GWL_EXSTYLE = -20;
const WS_EX_TOPMOST = 8;
/** Above all that are not. */
export const isOnTop = (window: number) => (getWindowLong(window, GWL_EXSTYLE) & WS_EX_TOPMOST) !== 0;
export const getWindow: (window: number, which: number) => number = user32.func(
  'intptr_t __stdcall GetWindow(intptr_t window, uint32 which)',
);
export const setWindowPos: (
  window: number,
  after: number,
  x: number,
  y: number,
  width: number,
  height: number,
  flags: number,
) => boolean = user32.func(
  'bool __stdcall SetWindowPos(intptr_t window, intptr_t after, int x, int y, int width, int height, uint32 flags)',
);
const postThreadMessage = user32.func(
  'bool __stdcall PostThreadMessageW(uint32 thread, uint32 message, uintptr_t wide, intptr_t large)',
);
const WM_NULL = 0;
/** Ends its wait for a message. */
export const wake = (thread: number) => void postThreadMessage(thread, WM_NULL, 0, 0);
/** Negative while the key is down. */
export const getKeyState: (key: number) => number = user32.func('int16 __stdcall GetAsyncKeyState(int key)');

const setThreadDpiAwareness = user32.func('intptr_t __stdcall SetThreadDpiAwarenessContext(intptr_t context)');
const PER_MONITOR = -4;
/** Otherwise Windows tells this thread of other places, as if each screen had a scale of 100 %. */
export const countPixelsOfScreen = () => void setThreadDpiAwareness(PER_MONITOR);

const LONGEST_TEXT = 1024;
const getClassName = user32.func('int __stdcall GetClassNameW(intptr_t window, _Out_ void *text, int length)');
const getWindowText = user32.func('int __stdcall GetWindowTextW(intptr_t window, _Out_ void *text, int length)');
const readText = (call: typeof getClassName) => (window: number) => {
  const text = Buffer.alloc(2 * LONGEST_TEXT);
  return text.toString('utf16le', 0, 2 * call(window, text, LONGEST_TEXT));
};
export const classOf = readText(getClassName);
export const titleOf = readText(getWindowText);

const getCursorPos = user32.func('bool __stdcall GetCursorPos(_Out_ POINT *point)');
export function pointer() {
  const at = {};
  getCursorPos(at);
  return at as Point;
}

const getClientRect = user32.func('bool __stdcall GetClientRect(intptr_t window, _Out_ RECT *rect)');
const clientToScreen = user32.func('bool __stdcall ClientToScreen(intptr_t window, _Inout_ POINT *point)');
/** Of the window without its frame. */
export function contentOf(window: number): ScreenRect {
  const size = { right: 0, bottom: 0 };
  const corner = { x: 0, y: 0 };
  getClientRect(window, size);
  clientToScreen(window, corner);
  return { left: corner.x, top: corner.y, right: corner.x + size.right, bottom: corner.y + size.bottom };
}

const dwmSetWindowAttribute = koffi
  .load('dwmapi.dll')
  .func('int __stdcall DwmSetWindowAttribute(intptr_t window, uint32 attribute, int *value, uint32 size)');
const DWMWA_TRANSITIONS_FORCEDISABLED = 3;
/** Whether the window comes and goes by degrees. */
export const animate = (window: number, on: boolean) =>
  void dwmSetWindowAttribute(window, DWMWA_TRANSITIONS_FORCEDISABLED, [on ? 0 : 1], 4);

const enumWindows = user32.func('EnumWindows', 'bool', [koffi.pointer(enumProc), 'intptr_t']);
const getWindowThreadProcessId = user32.func(
  'uint32 __stdcall GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *process)',
);
/** All but those inside others. */
export function windowsOf(process: number) {
  const found: number[] = [];
  const maker = [0];
  enumWindows((window: number) => {
    getWindowThreadProcessId(window, maker);
    return maker[0] !== process || found.push(window) > 0;
  }, 0);
  return found;
}

const setWinEventHook = user32.func('SetWinEventHook', 'intptr_t', [
  'uint32',
  'uint32',
  'intptr_t',
  koffi.pointer(eventProc),
  'uint32',
  'uint32',
  'uint32',
]);
/** Tells of the windows of a process. This thread gets a message then, and must have been waiting for one. */
export function listenTo(
  process: number,
  [first, last]: readonly [first: number, last: number],
  listener: (event: number, window: number) => void,
) {
  const thread = currentThread();
  const told = (_hook: number, event: number, window: number, object: number) => {
    if (object !== 0) return;
    listener(event, window);
    wake(thread);
  };
  setWinEventHook(first, last, 0, koffi.register(told, koffi.pointer(eventProc)), process, 0, 0);
}

const setTimer = user32.func('uintptr_t __stdcall SetTimer(intptr_t window, uintptr_t id, uint32 period, void *call)');
const getMessage = user32.func(
  'int __stdcall GetMessageW(_Out_ MSG *message, intptr_t window, uint32 first, uint32 last)',
);
const peekMessage = user32.func(
  'bool __stdcall PeekMessageW(_Out_ MSG *message, intptr_t window, uint32 first, uint32 last, uint32 how)',
);
const dispatchMessage = user32.func('intptr_t __stdcall DispatchMessageW(MSG *message)');
const PM_REMOVE = 1;
/** Sends this thread a message every so many ms. */
export const sendTimes = (period: number) => void setTimer(0, 0, period, null);
/** Waits for the next message to this thread, and takes all that are there. */
export function takeMessages(take: (message: Message) => void) {
  let message = {};
  for (let found = getMessage(message, 0, 0, 0); found; found = peekMessage(message, 0, 0, 0, PM_REMOVE)) {
    take(message as Message);
    dispatchMessage(message);
    message = {};
  }
}

const registerClass = user32.func('uint16 __stdcall RegisterClassW(WNDCLASSW *kind)');
const createWindow = user32.func(
  'intptr_t __stdcall CreateWindowExW(uint32 extra, str16 className, str16 title, uint32 style, int x, int y, int width, int height, intptr_t owner, intptr_t menu, intptr_t instance, intptr_t data)',
);
const loadCursor = user32.func('intptr_t __stdcall LoadCursorW(intptr_t instance, intptr_t name)');
const CS_DBLCLKS = 8;
const IDC_ARROW = 32512;
const WS_POPUP = 0x80000000;
const WS_EX_TOOLWINDOW = 0x80;
const WS_EX_NOACTIVATE = 0x8000000;
const PATCH = 'Ostrel PDF patch';

/** Windows of this kind do nothing by themselves: `takeMessages` hears of the mouse over them, and when to paint. */
export function registerPatch() {
  registerClass({
    style: CS_DBLCLKS,
    procedure: user32.symbol('DefWindowProcW'),
    cursor: loadCursor(0, IDC_ARROW),
    name: PATCH,
  });
}

/** A hidden window without frame, button in the task bar or keyboard, above its owner. 0 where there is no desktop. */
export function createPatch(owner: number): number {
  const style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE;
  return createWindow(style, PATCH, null, WS_POPUP, 0, 0, 0, 0, owner, 0, 0, 0);
}

const invalidateRect = user32.func('bool __stdcall InvalidateRect(intptr_t window, void *rect, bool erase)');
/** The window will be told to paint itself. */
export const askForPaint = (window: number) => void invalidateRect(window, null, false);

const beginPaint = user32.func('intptr_t __stdcall BeginPaint(intptr_t window, _Out_ PAINTSTRUCT *paint)');
const endPaint = user32.func('bool __stdcall EndPaint(intptr_t window, PAINTSTRUCT *paint)');
const fillRect = user32.func('int __stdcall FillRect(intptr_t context, RECT *rect, intptr_t brush)');
const gdi32 = koffi.load('gdi32.dll');
const createSolidBrush = gdi32.func('intptr_t __stdcall CreateSolidBrush(uint32 color)');
const deleteObject = gdi32.func('bool __stdcall DeleteObject(intptr_t object)');
/** In a colour as 0xrrggbb. */
export function paintWindow(window: number, color: number) {
  const painting = {} as { place: ScreenRect };
  const context = beginPaint(window, painting);
  const brush = createSolidBrush(((color & 0xff) << 16) | (color & 0xff00) | (color >> 16));
  fillRect(context, painting.place, brush);
  deleteObject(brush);
  endPaint(window, painting);
}

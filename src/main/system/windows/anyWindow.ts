import koffi from 'koffi';

/** What can be asked of a window of any program, by its handle. */
const user32 = koffi.load('user32.dll');

export const isVisible: (window: number) => boolean = user32.func('bool __stdcall IsWindowVisible(intptr_t window)');
/** The next one of this class and title, or the first: `parent` 0 has the windows of the desktop. */
export const findChild: (parent: number, after: number, className: string, title: string | null) => number =
  user32.func('intptr_t __stdcall FindWindowExW(intptr_t parent, intptr_t after, str16 className, str16 title)');
export const setForegroundWindow: (window: number) => boolean = user32.func(
  'bool __stdcall SetForegroundWindow(intptr_t window)',
);
export const foregroundWindow: () => number = user32.func('intptr_t __stdcall GetForegroundWindow()');
export const destroyWindow: (window: number) => boolean = user32.func('bool __stdcall DestroyWindow(intptr_t window)');
export const postMessage: (window: number, message: number, wide: number, large: number) => boolean = user32.func(
  'bool __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
);
export const currentThread: () => number = koffi.load('kernel32.dll').func('uint32 __stdcall GetCurrentThreadId()');

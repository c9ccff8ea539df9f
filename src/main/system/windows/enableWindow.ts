import koffi from 'koffi';

const enable = koffi.load('user32.dll').func('bool __stdcall EnableWindow(intptr_t window, bool takesInput)');

/** Lets it take input again. */
export const enableWindow = (handle: number) => void enable(handle, true);

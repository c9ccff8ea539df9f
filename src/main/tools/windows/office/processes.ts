import { library } from '../calls/library';

const [user32, kernel32] = [library('user32.dll'), library('kernel32.dll')];
const open: (...given: unknown[]) => unknown = kernel32.func(
  'void * __stdcall OpenProcess(uint32 rights, int32 isInherited, uint32 id)',
);
/** What `waitFor` answers when it did not take too long. */
export const IS_OVER = 0;
export const waitFor: (handle: unknown, ms: number) => number = kernel32.func(
  'uint32 __stdcall WaitForSingleObject(void *handle, uint32 ms)',
);
const threadOf: (window: number, id: [number]) => number = user32.func(
  'uint32 __stdcall GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *process)',
);

/** To wait for its end, and to end it. */
const RIGHTS = 0x100001;
/** While it is held, no other process gets this number. */
export const openProcess = (id: number) => (id ? open(RIGHTS, 0, id) : null);

/** The number of the process that has the window; 0 for none. */
export function processOf(window: number): number {
  const id: [number] = [0];
  threadOf(window, id);
  return id[0];
}

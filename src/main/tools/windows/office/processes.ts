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

const times: (process: unknown, begun: [number | bigint], ...others: [number][]) => number = kernel32.func(
  'int32 __stdcall GetProcessTimes(void *process, _Out_ int64 *begun, _Out_ int64 *ended, _Out_ int64 *system, _Out_ int64 *own)',
);

/** To wait for its end, to end it, and to ask when it began. */
const RIGHTS = 0x101001;
/** While it is held, no other process gets this number. */
export const openProcess = (id: number) => (id ? open(RIGHTS, 0, id) : null);

/** Counted in tenths of a microsecond. */
export function beginningOf(process: unknown): bigint {
  const begun: [number | bigint] = [0];
  times(process, begun, [0], [0], [0]);
  return BigInt(begun[0]);
}

/** The number of the process that has the window; 0 for none. */
export function processOf(window: number): number {
  const id: [number] = [0];
  threadOf(window, id);
  return id[0];
}

import { library } from '../calls/library';
import type { Command } from '../command';
import { HAS_QUIT } from '../office/watchOffice';

const [user32, kernel32] = [library('user32.dll'), library('kernel32.dll')];
const openProcess: (...given: unknown[]) => unknown = kernel32.func(
  'void * __stdcall OpenProcess(uint32 rights, int32 isInherited, uint32 id)',
);
const waitFor: (process: unknown, ms: number) => number = kernel32.func(
  'uint32 __stdcall WaitForSingleObject(void *process, uint32 ms)',
);
const terminate: (process: unknown, code: number) => number = kernel32.func(
  'int32 __stdcall TerminateProcess(void *process, uint32 code)',
);
const nextWindow: (...given: unknown[]) => unknown = user32.func(
  'void * __stdcall FindWindowExW(void *parent, void *after, str16 kind, str16 title)',
);
const processOf: (window: unknown, id: [number]) => number = user32.func(
  'uint32 __stdcall GetWindowThreadProcessId(void *window, _Out_ uint32 *process)',
);
const isVisible: (window: unknown) => number = user32.func('int32 __stdcall IsWindowVisible(void *window)');

/** To wait for its end, and to end it. */
const RIGHTS = 0x100001;
const IS_OVER = 0;
const LONGEST_QUIT_MS = 30_000;
const MAIN_WINDOWS = ['OpusApp', 'XLMAIN', 'PPTFrameClass'];

/** Ends an Office program that nobody sees once its caller has gone. */
const run: Command = async ({ option, input }) => {
  const id = Number(option('--processus'));
  // While it is open, no other process gets this number.
  const office = openProcess(RIGHTS, 0, id);
  const hasQuit = (await input()) === HAS_QUIT;
  if (office && waitFor(office, hasQuit ? LONGEST_QUIT_MS : 0) !== IS_OVER && !isSeen(id)) terminate(office, 1);
  return {};
};
export default run;

/** The user has opened a document in it himself. */
function isSeen(id: number) {
  for (const kind of MAIN_WINDOWS) {
    for (let window = nextWindow(null, null, kind, null); window; window = nextWindow(null, window, kind, null)) {
      const owner: [number] = [0];
      processOf(window, owner);
      if (owner[0] === id && isVisible(window)) return true;
    }
  }
  return false;
}

import { findChild, isVisible } from '../../../system/windows/anyWindow';
import { library } from '../calls/library';
import type { Command } from '../command';
import { closeLeft } from '../office/openDocument';
import { beginningOf, IS_OVER, openProcess, processOf, waitFor } from '../office/processes';
import { HAS_QUIT, withOffice } from '../office/watchOffice';

const terminate: (process: unknown, code: number) => number = library('kernel32.dll').func(
  'int32 __stdcall TerminateProcess(void *process, uint32 code)',
);

const LONGEST_QUIT_MS = 30_000;
const MAIN_WINDOWS = ['OpusApp', 'XLMAIN', 'PPTFrameClass'];

/** Once its caller has gone, ends an Office program that nobody sees, or closes the presentation that is left. */
const run: Command = async ({ option, input }) => {
  const presentation = option('--presentation');
  if (presentation) {
    if ((await input()) !== HAS_QUIT)
      await withOffice(
        'powerpoint',
        async () => {},
        ({ create }) => closeLeft(create, presentation),
      );
    return {};
  }
  const id = Number(option('--processus'));
  const office = openProcess(id);
  // Windows gives numbers again: what began later than this process is another program.
  if (!office || beginningOf(office) > beginningOf(openProcess(process.pid))) return {};
  const hasQuit = (await input()) === HAS_QUIT;
  if (waitFor(office, hasQuit ? LONGEST_QUIT_MS : 0) !== IS_OVER && !isSeen(id)) terminate(office, 1);
  return {};
};
export default run;

/** The user has opened a document in it himself. */
function isSeen(id: number) {
  for (const kind of MAIN_WINDOWS) {
    for (let window = findChild(0, 0, kind, null); window; window = findChild(0, window, kind, null))
      if (processOf(window) === id && isVisible(window)) return true;
  }
  return false;
}

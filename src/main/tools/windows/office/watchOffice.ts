import { spawn } from 'node:child_process';
import type { OfficeKind } from '../../../../core/office/officeKind';
import { automate, type Create } from '../calls/automation';
import { library } from '../calls/library';
import type { Office } from './openDocument';
import { openProcess, processOf, waitFor } from './processes';

const createMutex: (...given: unknown[]) => unknown = library('kernel32.dll').func(
  'void * __stdcall CreateMutexW(void *rights, int32 isOwned, str16 name)',
);
const FOREVER = 0xffffffff;
const LONGEST_END_MS = 10_000;

export const HAS_QUIT = 'fini';

/** Drives an Office program, which ends with it. */
export async function withOffice<Result>(kind: OfficeKind, mayEnd: Office['mayEnd'], use: (office: Office) => Result) {
  // PowerPoint runs only once: each of two conversions would quit it for the other.
  if (kind === 'powerpoint') waitFor(createMutex(null, 0, 'Local\\Ostrel PDF PowerPoint'), FOREVER);
  let program: unknown;
  const watch = (window: number) => {
    const id = processOf(window);
    program = openProcess(id);
    return id ? startWatcher('--processus', `${id}`) : () => {};
  };
  const tidyAfter = (presentation: string) => startWatcher('--presentation', presentation);
  try {
    return await automate((create: Create) => use({ create, watch, tidyAfter, mayEnd }));
  } finally {
    if (kind === 'powerpoint' && program) waitFor(program, LONGEST_END_MS);
  }
}

/**
 * The core ends this process without warning when the user stops it, and Word would stay, unseen. Another process
 * therefore waits for its end: `office-veille`. Returns what tells it that all is in order.
 */
function startWatcher(...what: string[]): () => void {
  // Detached, or Node.js would take it along.
  const watcher = spawn(process.execPath, [process.argv[1] ?? '', 'office-veille', ...what], {
    detached: true,
    windowsHide: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  watcher.on('error', () => {});
  watcher.stdin.on('error', () => {});
  return () => watcher.stdin.end(HAS_QUIT);
}

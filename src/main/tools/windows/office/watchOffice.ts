import { spawn } from 'node:child_process';
import { library } from '../calls/library';

const processOf: (window: number, id: [number]) => number = library('user32.dll').func(
  'uint32 __stdcall GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *process)',
);

export const HAS_QUIT = 'fini';

/**
 * The core ends this process without warning when the user stops it, and Word would stay, unseen. Another process
 * therefore waits for its end: `office-veille`. Returns what tells it that the program has been asked to quit.
 */
export function watchOffice(window: number): () => void {
  const id: [number] = [0];
  processOf(window, id);
  if (!id[0]) return () => {};
  // Detached, or Node.js would take it along.
  const watcher = spawn(process.execPath, [process.argv[1] ?? '', 'office-veille', '--processus', `${id[0]}`], {
    detached: true,
    windowsHide: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  watcher.on('error', () => {});
  watcher.stdin.on('error', () => {});
  return () => watcher.stdin.end(HAS_QUIT);
}

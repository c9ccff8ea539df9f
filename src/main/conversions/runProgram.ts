import { basename } from 'node:path';
import { formatDuration } from '../../shared/quantities';
import { note } from '../journal/journal';
import { startThread } from '../tools/processThread';

/** In ms. */
export const LONGEST_RUN = 180_000;
const KEPT_OUTPUT = 2000;

interface Run {
  /** Ends the program with all that it has started. */
  signal: AbortSignal;
  env?: NodeJS.ProcessEnv;
  /** Asked when the time is up: whether something was done since, for which it gets the same time again. */
  goesOn?: () => Promise<boolean>;
}

const running = new Set<number>();
// Windows does this by itself, even for a core that was killed.
process.once('exit', () => {
  for (const pid of running) {
    try {
      process.kill(-pid, 'SIGKILL');
    } catch {
      // This program has just ended.
    }
  }
});

/**
 * Runs an outside program, without a window, and gives what it wrote. It fails unless the program ends well and in time;
 * what it said goes with the error as its cause, since it is seldom a sentence for the user.
 */
export async function runProgram(file: string, args: string[], { signal, env, goesOn }: Run) {
  signal.throwIfAborted();
  const started = performance.now();
  const thread = startThread({
    file,
    args,
    env: { ...process.env, ...env },
    input: false,
    group: true,
    givesWay: true,
  });
  const end = () => thread.postMessage('kill');
  let output = '';
  let pid: number | undefined;
  let isLate = false;
  const watch = (): NodeJS.Timeout =>
    setTimeout(async () => {
      if (await goesOn?.()) timer = watch();
      else {
        isLate = true;
        end();
      }
    }, LONGEST_RUN);
  let timer = watch();
  signal.addEventListener('abort', end);
  const result = await new Promise<string>(resolve => {
    thread.on('message', report => {
      if (report.is === 'created') {
        pid = report.pid;
        running.add(pid);
      } else if (report.is === 'output') output = (output + report.text).slice(-KEPT_OUTPUT);
      else if (report.is === 'refused') resolve(report.code ?? report.message);
      else resolve(report.signal ?? `code ${report.code}`);
    });
    thread.on('error', () => resolve('EWORKER'));
  });
  clearTimeout(timer);
  signal.removeEventListener('abort', end);
  if (pid) running.delete(pid);

  const outcome = isLate ? 'arrêté, trop long' : signal.aborted ? 'arrêté, abandonné' : result;
  const isDone = outcome === 'code 0';
  const duration = formatDuration(performance.now() - started);
  note(isDone ? 'INFO' : 'AVERT', 'programme', `${basename(file)} · ${outcome} · ${duration}`);
  signal.throwIfAborted();
  if (isDone) return output;
  const cause = new Error(output.trim());
  throw new (isLate ? TooLong : Error)(`${basename(file)}: ${outcome}`, { cause });
}

/** The program did not end in time. */
export class TooLong extends Error {}

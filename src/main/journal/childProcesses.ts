import type { ChildProcess } from 'node:child_process';
import { subscribe } from 'node:diagnostics_channel';
import { getSystemErrorName } from 'node:util';
import { fileName } from '../../shared/fileName';
import { formatDuration } from '../../shared/quantities';
import { note } from './journal';
import type { JournalLevel } from './journalLine';

/** Windows tells what has ended a program by a code that is known in hexadecimal. */
export const exitCodeText = (code: number) =>
  Math.abs(code) > 0x7fffffff ? `${code} (0x${(code >>> 0).toString(16).toUpperCase()})` : `${code}`;

/** Never its arguments, which may name a document. */
export function programLabel(program: string, args: readonly string[]) {
  const rankOf = (name: string) => args.findIndex(argument => argument.toLowerCase() === name);
  const script = rankOf('-file') >= 0 && args[rankOf('-file') + 1];
  return fileName(program) + (script ? ` (script ${fileName(script)})` : rankOf('-command') >= 0 ? ' (commande)' : '');
}

export function programOutcome(
  code: number | null,
  signal: string | null,
  started: boolean,
  ms: number,
): [JournalLevel, string] {
  if (!started) {
    const why = code === null ? '' : ` (${code < 0 ? getSystemErrorName(code) : `code ${code}`})`;
    return ['AVERT', `lancement impossible${why}`];
  }
  if (signal) return ['AVERT', `arrêté (${signal}) après ${formatDuration(ms)}`];
  return [code === 0 ? 'INFO' : 'AVERT', `code ${code === null ? '?' : exitCodeText(code)} · ${formatDuration(ms)}`];
}

/** A line for the end of each program that the core starts. The helper program runs from a thread, and has its own. */
export function watchChildProcesses() {
  subscribe('child_process', message => {
    const child = (message as { process: ChildProcess }).process;
    const createdAt = performance.now();
    child.once('close', (code, signal) => {
      const [level, outcome] = programOutcome(code, signal, child.pid !== undefined, performance.now() - createdAt);
      note(level, 'programme', `${programLabel(child.spawnfile, child.spawnargs)} · ${outcome}`);
    });
  });
}

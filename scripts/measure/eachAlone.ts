import { execFile } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { basename } from 'node:path';
import { promisify } from 'node:util';

interface Run<Result> {
  /** Called with `--one FILE`, the flags, `--` and the file's password; it prints its result as JSON. */
  script: string;
  flags?: string[];
  /** Each "NAME.pdf=PASSWORD". */
  passwords?: string[];
  timeLimitMs: number;
  failed(file: string, error: unknown): Result;
}

/** Each file in a process of its own: its memory is measured alone, and it can be stopped. */
export async function eachAlone<Result extends { name: string }>(files: string[], run: Run<Result>): Promise<Result[]> {
  const results: Result[] = [];
  async function work() {
    for (let file = files.shift(); file; file = files.shift()) {
      const prefix = `${basename(file)}=`;
      const password = run.passwords?.find(entry => entry.startsWith(prefix))?.slice(prefix.length) ?? '';
      try {
        const args = [run.script, '--one', file, ...(run.flags ?? []), '--', password];
        const limits = { timeout: run.timeLimitMs, maxBuffer: 1 << 28 };
        results.push(JSON.parse((await promisify(execFile)(process.execPath, args, limits)).stdout));
      } catch (error) {
        results.push(run.failed(file, error));
      }
    }
  }
  await Promise.all(Array.from({ length: Math.ceil(availableParallelism() / 2) }, work));
  return results.sort((a, b) => a.name.localeCompare(b.name));
}

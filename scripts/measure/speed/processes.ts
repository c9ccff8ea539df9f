import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { SCRIPT_FLAGS } from '../../../src/main/shell/chromium/browser/browserArguments';
import { secondsOfChildren } from '../secondsOfChildren';

const MOST_OUTPUT = 1 << 28;

const cpuMs = ({ userCPUTime, systemCPUTime }: NodeJS.ResourceUsage) => (userCPUTime + systemCPUTime) / 1000;

/** Runs a program to its end, which may come with warnings. */
export function runPeer(command: string, ...args: string[]) {
  const [start, before] = [performance.now(), secondsOfChildren()];
  const { error, status, stderr } = spawnSync(command, args, { maxBuffer: MOST_OUTPUT });
  if (error || status === null) throw error ?? new Error(`${command} was stopped: ${stderr}`);
  return { ms: performance.now() - start, cpuMs: (secondsOfChildren() - before) * 1000, status };
}

/**
 * Runs one of the tasks in a new Node process, where it finds neither warm code nor a full heap. The work is timed
 * there, by `timed`, so that the start of Node doesn't count. The script engine works as in the program's pages.
 */
export function runTask(name: string, ...args: string[]): Timed {
  const speed = join(import.meta.dirname, 'speed.js');
  const { stdout, stderr, status } = spawnSync(process.execPath, [...SCRIPT_FLAGS, speed, '--task', name, ...args], {
    encoding: 'utf8',
    maxBuffer: MOST_OUTPUT,
  });
  if (status !== 0) throw new Error(`${name} failed: ${stderr}`);
  return JSON.parse(stdout.trim().split('\n').at(-1) ?? '');
}

export type Timed = Awaited<ReturnType<typeof timed>>;

export async function timed(work: () => unknown) {
  const [start, before] = [performance.now(), cpuMs(process.resourceUsage())];
  await work();
  const usage = process.resourceUsage();
  return { ms: performance.now() - start, cpuMs: cpuMs(usage) - before, megabytes: usage.maxRSS / 1024 };
}

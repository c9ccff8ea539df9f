import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SCRIPT_FLAGS } from '../../../src/main/shell/chromium/browserArguments';

const MOST_OUTPUT = 1 << 28;

const cpuMs = ({ userCPUTime, systemCPUTime }: NodeJS.ResourceUsage) => (userCPUTime + systemCPUTime) / 1000;

/** In ms: what the ended children of this process, and theirs, have taken of the processors. */
function ofChildren() {
  const [, user = 0, system = 0] = /^.*\) (?:\S+ ){13}(\d+) (\d+)/.exec(readFileSync('/proc/self/stat', 'utf8')) ?? [];
  return (Number(user) + Number(system)) * 10;
}

/** Runs a program to its end, which may come with warnings. */
export function runPeer(command: string, ...args: string[]) {
  const [start, before] = [performance.now(), ofChildren()];
  const { error, status, stderr } = spawnSync(command, args, { maxBuffer: MOST_OUTPUT });
  if (error || status === null) throw error ?? new Error(`${command} was stopped: ${stderr}`);
  return { ms: performance.now() - start, cpuMs: ofChildren() - before, status };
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

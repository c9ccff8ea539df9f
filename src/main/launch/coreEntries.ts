import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/**
 * Each core enters its profile under the next number, which only one can take. The last number counts, so it stays when
 * its core has ended: a launch that took long to find it free then finds a higher one, and knows that it came too late.
 */
export interface CoreEntry {
  number: number;
  pid: number;
  key: Buffer;
}

/** A profile on a network may be in use on several computers. */
const PREFIX = `instance-${createHash('sha256').update(computer()).digest('hex').slice(0, 8)}-`;
const fileOf = (folder: string, number: number) => join(folder, `${PREFIX}${number}`);

function computer() {
  const file = '/etc/machine-id';
  // Elsewhere than on Windows, its name may change with the network while a core runs.
  return process.platform !== 'win32' && existsSync(file) ? readFileSync(file) : hostname();
}

const numbersIn = (folder: string) =>
  readdirSync(folder)
    .filter(name => name.startsWith(PREFIX))
    .map(name => Number(name.slice(PREFIX.length)))
    // A program that synchronises folders leaves others.
    .filter(Number.isInteger);

/** Without its core when that one has never finished its entry. */
export async function lastEntry(folder: string): Promise<Pick<CoreEntry, 'number'> & Partial<CoreEntry>> {
  for (let tries = 1; ; tries++) {
    const number = Math.max(0, ...numbersIn(folder));
    if (!number) return { number };
    const [, pid, key] = /^(\d+) ([\da-f]{64})$/.exec(readEntry(folder, number)) ?? [];
    if (pid && key) return { number, pid: Number(pid), key: Buffer.from(key, 'hex') };
    // The entry is just being written. A full disk may also have cut it short for good.
    if (tries > 50) return { number };
    await pause(10);
  }
}

function readEntry(folder: string, number: number) {
  try {
    return readFileSync(fileOf(folder, number), 'utf8');
  } catch {
    return ''; // An antivirus has it, or a newer core has just removed it.
  }
}

/** False when another launch was faster. */
export function enterCore(folder: string, { number, pid, key }: CoreEntry): boolean {
  try {
    writeFileSync(fileOf(folder, number), `${pid} ${key.toString('hex')}`, { flag: 'wx', mode: 0o600 });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
  const numbers = numbersIn(folder);
  if (Math.max(...numbers) > number) return false;
  for (const former of numbers) if (former < number) removeEntry(folder, former);
  return true;
}

function removeEntry(folder: string, number: number) {
  try {
    rmSync(fileOf(folder, number), { force: true });
  } catch {
    // An antivirus has it: the next core removes it.
  }
}

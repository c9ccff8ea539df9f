import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { type FileOps, systemFiles } from './fileOps';
import { type WriteOptions, writeSafely } from './safeWrite';
import { codedError } from './writeError';

const bytes = (...texts: string[]) => texts.map(text => new TextEncoder().encode(text));
const fails = (code: string) => async () => {
  throw codedError(code, `${code}, played`);
};

/** A folder on the real disk whose file operations fail as told; waits take no time. */
function play(broken: Partial<FileOps> = {}, options: WriteOptions = {}) {
  const folder = temporaryFolder();
  const target = join(folder, 'rapport.pdf');
  const copies = join(folder, 'copies');
  const waits: number[] = [];
  const register = new Set<string>();
  const write = (path = target, content = bytes('new ', 'content')) =>
    writeSafely(path, content, {
      ops: { ...systemFiles, ...broken },
      sleep: async ms => void waits.push(ms),
      registry: { add: path => register.add(path), remove: path => register.delete(path) },
      backupDir: copies,
      ...options,
    });
  return {
    folder,
    target,
    waits,
    register,
    write,
    old: (content = 'the old content') => writeFileSync(target, content),
    content: () => readFileSync(target, 'utf8'),
    copies: () => (existsSync(copies) ? readdirSync(copies).map(name => join(copies, name)) : []),
    temporary: () => readdirSync(folder).filter(name => name.startsWith('~')),
  };
}

/** Fails with the code so many times, then works. */
function busy(times: number, code = 'EBUSY'): Partial<FileOps> {
  let left = times;
  return { rename: (from, to) => (left-- > 0 ? fails(code)() : systemFiles.rename(from, to)) };
}

test('a new file and a replaced one', async () => {
  const { write, old, content, temporary, register } = play();
  expect(await write()).toEqual({ attempts: 1, inPlace: false, replaced: false, bytes: 11 });
  old();
  expect(await write()).toEqual({ attempts: 1, inPlace: false, replaced: true, bytes: 11 });
  expect(content()).toBe('new content');
  expect([...temporary(), ...register]).toEqual([]);
});

test('a file held for a moment is replaced at the third attempt', async () => {
  const { write, old, content, waits } = play(busy(2));
  old();
  expect(await write()).toMatchObject({ attempts: 3, inPlace: false });
  expect(waits).toEqual([100, 200]);
  expect(content()).toBe('new content');
});

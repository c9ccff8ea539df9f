import {
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import type { FileVersion } from '../../core/saving/fileVersion';
import { readPdf } from '../files/readPdf';
import { type FileOps, systemFiles } from './fileOps';
import { presentVersion } from './fileVersion';
import { type WriteOptions, writeSafely } from './safeWrite';
import { codedError } from './writeError';

const content = (text: string) => [Buffer.from(text)];
const LONG_AGO = new Date('2020-01-01');

function play() {
  const folder = temporaryFolder();
  const path = join(folder, 'acte.pdf');
  writeFileSync(path, 'ours');
  utimesSync(path, LONG_AGO, LONG_AGO);
  return {
    folder,
    path,
    read: async () => (await readPdf(path)).version as FileVersion,
    /** Written, or why not. */
    async save(expected: FileVersion, options: WriteOptions = {}) {
      return writeSafely(path, content('new'), { expected, ...options }).then(
        () => 'written',
        error => error.reason,
      );
    },
  };
}
const rewrite = (path: string, text: string) => {
  writeFileSync(`${path}.new`, text);
  renameSync(`${path}.new`, path);
};

test.each<[what: string, happens: (path: string, folder: string) => void, expected: string]>([
  ['nothing', () => {}, 'written'],
  ['a new date alone', path => utimesSync(path, new Date(), new Date()), 'written'],
  ['the same content, written anew', path => rewrite(path, 'ours'), 'written'],
  ['other content', path => writeFileSync(path, 'theirs'), 'changed'],
  [
    'other content of the same size and date',
    path => {
      writeFileSync(path, 'thei');
      utimesSync(path, LONG_AGO, LONG_AGO);
    },
    'changed',
  ],
  ['a file that keeps its size, in its place', path => rewrite(path, 'thei'), 'changed'],
  ['its deletion', path => rmSync(path), 'fileGone'],
  ['the loss of its folder', (_path, folder) => rmSync(folder, { recursive: true }), 'folderMissing'],
])('after %s a file that was saved is %3$s', async (_what, happens, expected) => {
  const { folder, path, save } = play();
  const { version } = await writeSafely(path, content('ours'));
  happens(path, folder);
  expect(await save(version)).toBe(expected);
});

test('a file is known again after each save, also through a link, by its dates alone', async () => {
  const { folder, path, read } = play();
  // On Windows only administrators make links.
  const link = process.platform === 'win32' ? path : join(folder, 'lien.pdf');
  if (link !== path) symlinkSync(path, link);
  // By then the clock of the file system has gone on.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  onTestFinished(() => now.mockRestore());
  let expected = await read();
  for (const text of ['one', 'two']) {
    const { version } = await writeSafely(link, content(text), { expected });
    expected = { ...version, checksum: 0 };
  }
  expect(readFileSync(path, 'utf8')).toBe('two');
});

test('what others write in the same tick of a slow clock is kept', async () => {
  const { path, save } = play();
  const date = BigInt(Math.floor(Date.now() / 1000)) * 1_000_000_000n;
  const ops: FileOps = {
    ...systemFiles,
    stat: async file => ({ ...(await systemFiles.stat(file)), modified: date, changed: date, inode: 1n }),
  };
  const { version } = await writeSafely(path, content('ours'), { ops });
  writeFileSync(path, 'thei');
  expect(await save(version, { ops })).toBe('changed');
});

test.each<[string, (theirs: () => void) => Partial<FileOps>]>([
  ['the new file is written', theirs => ({ create: (...file) => systemFiles.create(...file).finally(theirs) })],
  [
    'the old one is copied, to be rewritten in place',
    theirs => ({
      create: () => Promise.reject(codedError('EACCES', 'no right in the folder')),
      copy: (from, to) => systemFiles.copy(from, to).finally(theirs),
    }),
  ],
])('what others write while %s is kept', async (_when, opsWith) => {
  const { folder, path, read, save } = play();
  const ops = { ...systemFiles, ...opsWith(() => writeFileSync(path, 'thei')) };
  expect(await save(await read(), { ops, backupDir: join(folder, 'copies') })).toBe('changed');
  expect([readFileSync(path, 'utf8'), readdirSync(folder).filter(name => name.startsWith('~'))]).toEqual(['thei', []]);
});

test('a server that still stores the new file may take its time to answer', async () => {
  const { path, read, save } = play();
  const expected = await read();
  const asked = vi.fn();
  const ops: FileOps = {
    ...systemFiles,
    async read(file) {
      if (file === path) await new Promise(resolve => asked(setTimeout(resolve, 30_000)));
      return systemFiles.read(file);
    },
  };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const saved = save(expected, { ops });
  await vi.waitUntil(() => asked.mock.calls.length);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await saved).toBe('written');
});

test('a name that was free when it was chosen replaces no file that has come since', async () => {
  const { folder } = play();
  const free = join(folder, 'libre.pdf');
  const expected = await presentVersion(free);
  await writeSafely(free, content('mine'), { expected });
  await expect(writeSafely(free, content('mine'), { expected })).rejects.toThrow('changed');
});

test('nothing is written into the empty folder that a network folder leaves', async () => {
  const { path, read, save } = play();
  const version = await read();
  rmSync(path);
  expect(await save({ ...version, device: 'network' })).toBe('folderMissing');
  expect(existsSync(path)).toBe(false);
});

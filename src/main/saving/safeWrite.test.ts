import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { describe, expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { type FileOps, systemFiles, type WritableFile } from './fileOps';
import { interruptedRewrites } from './interruptedRewrites';
import { type Chunks, type WriteOptions, writeSafely } from './safeWrite';
import { codedError, type WriteError } from './writeError';

const OLD = 'the old content, which is the longer one';
const chunks = (...texts: string[]): Chunks => texts.map(text => new TextEncoder().encode(text));

const fail = (code: string) => async () => {
  throw codedError(code, `${code}, played`);
};

type Broken = Partial<WritableFile>;
const broken = (file: WritableFile, how: Broken): WritableFile => ({
  ...file,
  ...how,
  close: () => file.close().then(how.close),
});
/** The temporary file opens, but something fails with it. */
const newFile = (how: Broken): Partial<FileOps> => ({
  create: async (...file) => broken(await systemFiles.create(...file), how),
});
/** The same for the user's file. */
const oldFile = (how: Broken): Partial<FileOps> => ({
  change: async path => broken(await systemFiles.change(path), how),
});

/** A folder on the real disk, where file operations fail as told and waits take no time. */
function play(failing: Partial<FileOps> = {}, options: WriteOptions = {}) {
  const folder = temporaryFolder();
  const target = join(folder, 'rapport.pdf');
  const copies = join(folder, 'copies');
  const waits: number[] = [];
  const register = new Set<string>();
  const rewrites = interruptedRewrites(folder);
  writeFileSync(target, OLD);

  const write = (path = target, content = chunks('new ', 'content')) =>
    writeSafely(path, content, {
      ops: { ...systemFiles, ...failing },
      sleep: async ms => void waits.push(ms),
      registry: { add: path => register.add(path), remove: path => register.delete(path) },
      rewrites,
      backupDir: copies,
      ...options,
    });
  return {
    folder,
    target,
    waits,
    rewrites,
    write,
    failure: (...given: Parameters<typeof write>) =>
      write(...given).then(
        () => expect.unreachable('it was written'),
        (error: WriteError) => error,
      ),
    content: () => readFileSync(target, 'utf8'),
    copies: () => (existsSync(copies) ? readdirSync(copies).map(name => readFileSync(join(copies, name), 'utf8')) : []),
    /** What should be gone after any write. */
    traces: () => [...readdirSync(folder).filter(name => name.startsWith('~')), ...register],
  };
}

test('the new content takes the place of the old one, or of none', async () => {
  const { folder, write, content, traces } = play();
  const report = { attempts: 1, inPlace: false, replaced: true, bytes: 11 };
  expect(await write()).toMatchObject(report);
  expect(content()).toBe('new content');
  expect(await write(join(folder, 'other.pdf'))).toMatchObject({ ...report, replaced: false });
  expect(await write(join(folder, 'empty.txt'), [])).toMatchObject({ bytes: 0 });
  expect(traces()).toEqual([]);
});

testWith.fileModes('the file keeps its rights, and a link to it stays a link', async () => {
  const { folder, target, write, content } = play();
  chmodSync(target, 0o640);
  const link = join(folder, 'link.pdf');
  symlinkSync('rapport.pdf', link);
  await write(link);
  expect(content()).toBe('new content');
  expect(statSync(target).mode & 0o777).toBe(0o640);
  expect(
    readdirSync(folder, { withFileTypes: true })
      .find(({ name }) => name === 'link.pdf')
      ?.isSymbolicLink(),
  ).toBe(true);
});

testWith.links('a file system that can’t flush is no failure', async () => {
  const device = await systemFiles.change('/dev/null');
  await device.flush().finally(device.close);
});

test('a temporary file is in the register before it exists', async () => {
  let knownFiles = -1;
  const folder = temporaryFolder();
  const registry = { add: () => (knownFiles = readdirSync(folder).length), remove() {} };
  await writeSafely(join(folder, 'rapport.pdf'), chunks('new'), { registry });
  expect(knownFiles).toBe(0);
});

describe('a file that another program holds', () => {
  test('is replaced once it is released', async () => {
    let held = 2;
    const rename: FileOps['rename'] = (from, to) => (held-- > 0 ? fail('EBUSY')() : systemFiles.rename(from, to));
    const { write, waits, content } = play({ rename });
    expect(await write()).toMatchObject({ attempts: 3, inPlace: false });
    expect(waits).toEqual([100, 200]);
    expect(content()).toBe('new content');
  });

  test('is rewritten in place when it can still be changed', async () => {
    const { write, waits, content, traces, copies, rewrites } = play({ rename: fail('EBUSY') });
    expect(await write()).toMatchObject({ attempts: 9, inPlace: true, replaced: true, bytes: 11 });
    expect(waits).toEqual([100, 200, 300, 500, 700, 1000, 1400, 1800]);
    expect(content()).toBe('new content');
    expect([...traces(), ...copies(), ...rewrites.list()]).toEqual([]);
  });

  test('is named with its copy while it is half written, for the next start', async () => {
    let goOn = () => {};
    const truncate = () =>
      new Promise<void>(resolve => {
        goOn = resolve;
      });
    const { target, write, content, copies, rewrites } = play({ rename: fail('EBUSY'), ...oldFile({ truncate }) });
    const written = write().catch(() => {});
    await expect.poll(content).toBe(`new content${OLD.slice(11)}`);
    expect(copies()).toEqual([OLD]);
    expect(rewrites.list()).toMatchObject([{ fichier: target, empreinte: expect.any(String) }]);
    goOn();
    await written;
  });

  test('gets its old content back when the rewrite fails', async () => {
    const failing = { rename: fail('EBUSY'), ...oldFile({ flush: fail('ENOSPC') }) };
    const { failure, content, copies, rewrites } = play(failing);
    expect(await failure()).toMatchObject({ reason: 'diskFull', stage: 'inPlace', attempts: 9 });
    expect([content(), ...copies(), ...rewrites.list()]).toEqual([OLD]);
  });

  test('leaves its copy, and says where, when even that fails', async () => {
    const { target, failure, content, rewrites } = play({
      create: fail('EACCES'),
      ...oldFile({ flush: fail('EIO') }),
      copy: (from, to) => (to === target ? fail('EIO')() : systemFiles.copy(from, to)),
    });
    const { backup = '', ...error } = await failure();
    expect(error).toMatchObject({ reason: 'other', code: 'EIO', stage: 'inPlace', attempts: 0 });
    expect(readFileSync(backup, 'utf8')).toBe(OLD);
    expect(rewrites.list()).toMatchObject([{ fichier: target, copie: backup }]);

    await writeSafely(target, chunks('saved again'), { rewrites });
    expect([content(), readFileSync(backup, 'utf8'), ...rewrites.list()]).toEqual(['saved again', OLD]);
  });
});

describe('a write that fails leaves the old file and nothing else', () => {
  const noCopy: WriteOptions = { backupDir: '' };
  test.each<[what: string, expected: string, failing: Partial<FileOps>, options?: WriteOptions]>([
    ['temporary file on a full disk', 'diskFull (ENOSPC, temp) 0', { create: fail('ENOSPC') }],
    ['no right in the folder, no copy allowed', 'rights (EACCES, temp) 0', { create: fail('EACCES') }, noCopy],
    ['disk full while writing', 'diskFull (ENOSPC, write) 0', newFile({ write: fail('ENOSPC') })],
    ['nothing more is written', 'other (EIO, write) 0', newFile({ write: async () => 0 })],
    ['full network folder, told late', 'diskFull (EDQUOT, write) 0', newFile({ close: fail('EDQUOT') })],
    ['content lost on the way', 'other (EVERIFY, verify) 0', newFile({ write: async b => b.length })],
    ['waiting would not help', 'other (EXDEV, replace) 1', { rename: fail('EXDEV') }],
    ['held, no copy allowed', 'locked (EBUSY, replace) 9', { rename: fail('EBUSY') }, noCopy],
    ['held against any change', 'locked (EPERM, replace) 9', { rename: fail('EPERM'), change: fail('EBUSY') }],
    ['no right to change', 'rights (EACCES, replace) 9', { rename: fail('EACCES'), change: fail('EACCES') }],
    ['profile full', 'locked (ENOSPC, inPlace) 9', { rename: fail('EBUSY'), copy: fail('ENOSPC') }],
  ])('%s', async (_what, expected, failing, options) => {
    const { failure, content, copies, traces } = play(failing, options);
    const { message, attempts, backup } = await failure();
    expect([`${message} ${attempts}`, backup, content()]).toEqual([expected, undefined, OLD]);
    expect([...copies(), ...traces()]).toEqual([]);
  });

  test('a new file has nothing to be rewritten', async () => {
    const { folder, failure } = play({ rename: fail('EACCES') });
    expect(await failure(join(folder, 'new.pdf'))).toMatchObject({ reason: 'rights', stage: 'replace', attempts: 9 });
  });
});

describe('what is refused before anything is written', () => {
  const pdfAt = (offset: number) => chunks(' '.repeat(offset), '%PD', 'F-1.7');

  test.each<[what: string, expected: string, name: string, content: Chunks, pdf?: boolean]>([
    ['signature a byte too late', 'invalid (EBADPDF, check)', 'rapport.pdf', pdfAt(1020), true],
    ['no content for a PDF', 'invalid (EBADPDF, check)', 'rapport.pdf', [], true],
    ['name too long', 'nameTooLong (ENAMETOOLONG, check)', 'x'.repeat(256), []],
    ['missing folder', 'folderMissing (ENOENT, folder)', 'missing/rapport.pdf', []],
    ['file in place of a folder', 'folderMissing (ENOTDIR, folder)', 'rapport.pdf/rapport.pdf', []],
    ['folder in place of the file', 'invalid (EISDIR, check)', 'folder', []],
    ['file marked read-only', 'readOnly (EPERM, check)', 'read-only.pdf', []],
  ])('%s', async (_what, expected, name, content, pdf = false) => {
    // Had it been tried, this would be the failure.
    const { folder, failure, content: present } = play({ create: fail('EIO') }, { pdf });
    mkdirSync(join(folder, 'folder'));
    writeFileSync(join(folder, 'read-only.pdf'), '', { mode: 0o444 });
    expect((await failure(resolve(folder, name), content)).message).toBe(expected);
    expect(present()).toBe(OLD);
  });

  testWith.links('a device', async () => {
    expect((await play().failure('/dev/null')).message).toBe('invalid (EINVAL, check)');
  });

  test('the last place for the signature is good enough', async () => {
    const { write, target } = play({}, { pdf: true });
    expect(await write(target, pdfAt(1019))).toMatchObject({ bytes: 1027 });
  });
});

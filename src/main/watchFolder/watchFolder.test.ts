import {
  appendFileSync,
  mkdirSync,
  type PathLike,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { open, readdir, rename, stat } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { holdFile } from '../../../test/holdFile';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import type { ReadFile } from '../../bridge/files';
import type { Arrivals } from '../../bridge/watchFolder';
import { watchFolderMembers } from '../../bridge/watchFolder';
import { serve } from '../shell/serve';
import { createWatchFolderHandlers } from './watchFolderHandlers';

vi.mock(import('node:fs/promises'), async original => {
  const files = await original();
  const readdir = vi.fn(files.readdir) as unknown as typeof files.readdir;
  return { ...files, open: vi.fn(files.open), rename: vi.fn(files.rename), readdir };
});
temporaryProfile();

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  for (const name of ['in', 'out']) mkdirSync(join(folder, name));
  // Files are real, and time is not.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
});

const at = (name: string) => join(folder, name);
const bytes = (text: string) => new TextEncoder().encode(text);
const files = (name: string) =>
  readdirSync(at(name), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(({ parentPath, name: file }) =>
      join(parentPath, file)
        .slice(at(name).length + 1)
        .replaceAll(sep, '/'),
    )
    .sort();

/** The program may know the folder by the number under which it is open. */
const folderOf = (path: PathLike) => realpathSync(dirname(String(path)));

/** What becomes of the next file that the program moves there, in place of the move. */
function insteadOfMove(folder: string, work: (from: string, to: string, really: typeof rename) => Promise<unknown>) {
  const really = vi.mocked(rename).getMockImplementation() as typeof rename;
  onTestFinished(() => void vi.mocked(rename).mockImplementation(really));
  vi.mocked(rename).mockImplementation(async (from, to) => {
    if (folderOf(to) !== at(folder)) return really(from, to);
    vi.mocked(rename).mockImplementation(really);
    await work(String(from), String(to), really);
  });
}
const lockNext = () => insteadOfMove('in/Traités', () => Promise.reject(Object.assign(new Error(), { code: 'EXDEV' })));

/** The core, as after a start of the program. */
function start() {
  const shell = new FakeShell();
  serve(
    shell,
    watchFolderMembers,
    createWatchFolderHandlers(at('profile'), () => {}),
  );
  return (page: FakeView = shell.createView(), watch = 'w', output = 'out', input = at('in')) => {
    const ask = (name: keyof typeof watchFolderMembers, ...values: unknown[]) => shell.ask(page, name, ...values);
    const moved: Arrivals['moved'] = [];
    const failed: Arrivals['failed'] = [];
    const barred: string[] = [];
    let closed = '';
    async function look(seconds = 5) {
      vi.advanceTimersByTime(seconds * 1000);
      const extensions = ['pdf', 'txt', 'docm'];
      const found = (await ask('findArrivals', watch, input, at(output), extensions, true)) as Arrivals;
      moved.push(...found.moved);
      failed.push(...found.failed);
      barred.push(...found.barred);
      closed = found.closed;
      return found.arrived.map(path => path.slice(at('in').length + 1).replaceAll(sep, '/'));
    }
    return {
      page,
      ask,
      look,
      moved,
      failed,
      barred,
      closed: () => closed,
      /** Looks until something has arrived, and answers after how many seconds. */
      async wait() {
        for (let seconds = 5; seconds < 1000; seconds += 5) if ((await look()).length) return seconds;
        throw new Error('nothing has arrived');
      },
      async convert(name: string, ...results: string[]) {
        const token = await ask('beginConversion', at(`in/${name}`));
        for (const result of results) await ask('writeConverted', token, at('out'), result, bytes(result));
        return { token, end: (failure = '') => ask('endConversion', token, failure) };
      },
    };
  };
}

describe('a file arrives', () => {
  test.each([
    ['a.pdf', '%PDF %%EOF\n', 10],
    ['a.txt', 'Texte', 15],
    ['half.pdf', '%PDF', 35],
    ['empty.txt', '', 305],
  ])('%s with %j after %i s', async (name, content, seconds) => {
    writeFileSync(at(`in/${name}`), content);
    const { wait, look } = start()();
    expect(await wait()).toBe(seconds);
    expect(await look(1000)).toEqual([]);
  });

  test.each(['scan.pdf', 'notes.txt'])('%s once, however long its writer pauses', async name => {
    const { look, wait } = start()();
    appendFileSync(at(`in/${name}`), '%PDF');
    await look();
    for (const piece of ['un', 'deux', '%%EOF']) {
      appendFileSync(at(`in/${name}`), piece);
      if (piece !== '%%EOF') for (let looks = 0; looks < 5; looks++) expect(await look()).toEqual([]);
    }
    await wait();
    expect(await look(1000)).toEqual([]);
  });

  test.each(['EBUSY', 'UNKNOWN'])('once it can be read, and not while that fails with %s', async code => {
    writeFileSync(at('in/a.pdf'), '%%EOF');
    const { look } = start()();
    await look();
    vi.mocked(open).mockRejectedValueOnce(Object.assign(new Error(code), { code }));
    expect([await look(1000), await look()]).toEqual([[], ['a.pdf']]);
  });

  test('again for another watch, and when one of the same name follows it', async () => {
    const core = start();
    const { page, wait, convert } = core();
    writeFileSync(at('in/a.pdf'), '%%EOF');
    await wait();
    expect(await core(page, 'other').wait()).toBe(10);
    const { end } = await convert('a.pdf', 'a.pdf');
    expect(await end()).toEqual({ is: 'stored', location: at('in/Traités/a.pdf') });
    writeFileSync(at('in/a.pdf'), '%%EOF');
    expect(await core(page, 'other').wait()).toBe(10);
  });

  test('but not what was put away, what the program has made, or what is no document yet', async () => {
    const names = ['Traités/a.pdf', 'b/traite\u0301s/c/a.pdf', 'sortie/a.pdf', 'b/~$a.docm', '.a.pdf', 'a.pdf.part'];
    for (const name of [...names, 'b/a.DOCM', 'a.pdf']) {
      mkdirSync(dirname(at(`in/${name}`)), { recursive: true });
      writeFileSync(at(`in/${name}`), '%%EOF PK\x05\x06');
    }
    const { look } = start()(undefined, 'w', 'in/sortie');
    await look();
    expect(await look()).toEqual(['a.pdf', 'b/a.DOCM']);
  });

  testWith.links('but never what a link leads to, not even one that takes the place of a file', async () => {
    writeFileSync(at('secret.txt'), 'secret');
    writeFileSync(at('in/a.txt'), 'a');
    writeFileSync(at('in/b.txt'), 'secret');
    const { look, convert } = start()();
    symlinkSync(at('secret.txt'), at('in/c.txt'));
    await look();
    renameSync(at('in/c.txt'), at('in/a.txt'));
    const arrived = [await look(), await look(10), await look(60)].flat();
    expect(arrived).toEqual(['b.txt']);

    const { mtime } = statSync(at('in/b.txt'));
    utimesSync(at('secret.txt'), mtime, mtime);
    renameSync(at('in/a.txt'), at('in/b.txt'));
    expect((await convert('b.txt')).token).toBeNull();
  });

  testWith.links('and is read where it lies, whatever takes its place at the last moment', async () => {
    for (const name of ['secret', 'in/b']) {
      mkdirSync(at(name));
      writeFileSync(at(`${name}/a.txt`), name);
    }
    const { ask, look } = start()();
    await look();
    const read = () => ask('readArrived', at('in/b/a.txt')) as Promise<ReadFile>;
    expect(Buffer.from((await read()).bytes).toString()).toBe('in/b');
    const really = vi.mocked(open).getMockImplementation() as typeof open;
    for (const [own, secret] of [
      ['in/b/a.txt', 'secret/a.txt'],
      ['in/b', 'secret'],
    ] as const) {
      vi.mocked(open).mockImplementationOnce(async (...asked) => {
        renameSync(at(own), at('away'));
        symlinkSync(at(secret), at(own));
        const file = await really(...asked);
        // Whoever looks at the path now finds it in order again.
        rmSync(at(own));
        renameSync(at('away'), at(own));
        return file;
      });
      await expect(read()).rejects.toThrow('c’est un lien');
    }
    await expect(ask('readArrived', at('secret/a.txt'))).rejects.toThrow('introuvable');
  });

  test('once it can be read, and the user hears when that takes long', async () => {
    writeFileSync(at('in/a.pdf'), '%%EOF');
    const { look, wait, barred } = start()();
    const really = vi.mocked(open).getMockImplementation() as typeof open;
    onTestFinished(() => void vi.mocked(open).mockImplementation(really));
    vi.mocked(open).mockImplementation((path, ...others) =>
      path === at('in/a.pdf') ? Promise.reject(Object.assign(new Error(), { code: 'EBUSY' })) : really(path, ...others),
    );
    for (let minute = 0; minute < 9; minute++) expect(await look(60)).toEqual([]);
    expect(barred).toEqual([]);
    for (let minute = 0; minute < 9; minute++) expect(await look(60)).toEqual([]);
    expect(barred).toEqual([at('in/a.pdf')]);
    vi.mocked(open).mockImplementation(really);
    await wait();
  });

  test('a folder is never its own output, and is listed once at a time, whoever asks', async () => {
    const core = start();
    await expect(core(undefined, 'w', 'in/../in').look()).rejects.toThrow('doit être différent');
    const really = vi.mocked(readdir).getMockImplementation() as typeof readdir;
    onTestFinished(() => void vi.mocked(readdir).mockImplementation(really));
    const underWay: number[] = [];
    let count = 0;
    vi.mocked(readdir).mockImplementation((async (path: string) => {
      underWay.push(++count);
      // Meanwhile the others come as far as this one, if nothing holds them up.
      for (let turn = 0; turn < 50; turn++) await stat(path);
      count--;
      return [];
    }) as never);
    await Promise.all(['a', 'b', 'c'].map(watch => core(undefined, watch).look()));
    expect(underWay).toEqual([1, 1, 1]);
  });
});

testWith.links('no page gets settings of other programs moved, nor documents among them', async () => {
  const { ask } = start()();
  const writeIn = (name: string, file: string) => {
    mkdirSync(at(name), { recursive: true });
    writeFileSync(at(`${name}/${file}`), 'a');
    return ask('putAway', at(`${name}/${file}`), false);
  };
  await expect(writeIn('.config', 'pkcs11.txt')).rejects.toThrow('protégés');
  mkdirSync(at('shared'));
  symlinkSync(at('.config'), at('shared/Traités'));
  await expect(writeIn('shared', 'a.html')).rejects.toThrow('protégés');
  expect(await writeIn('in', 'a.html')).toMatchObject({ is: 'stored' });
});

describe('a conversion', () => {
  beforeEach(() => writeFileSync(at('in/a.pdf'), '%%EOF'));
  const arrived = async (core = start()) => {
    const page = core();
    await page.wait();
    return page;
  };

  test('whose page closes leaves nothing, and another page hears of the file', async () => {
    const core = start();
    const { convert, page } = await arrived(core);
    await convert('a.pdf', 'a1.pdf', 'a2.pdf');
    expect(files('out')).toEqual(['a1.pdf', 'a2.pdf']);
    page.close();
    await vi.waitFor(() => expect(files('out')).toEqual([]));
    expect(await core().wait()).toBe(10);
  });

  test('that has ended takes no late result', async () => {
    const { convert, ask } = await arrived();
    const { token, end } = await convert('a.pdf', 'a1.pdf');
    const really = vi.mocked(rename).getMockImplementation();
    let answer = () => {};
    const disk = new Promise<void>(resolve => {
      answer = resolve;
    });
    vi.mocked(rename).mockImplementationOnce((from, to) => disk.then(() => really?.(from, to)));
    vi.mocked(rename).mockClear();
    const late = ask('writeConverted', token, at('out'), 'a2.pdf', bytes('a2'));
    await vi.waitFor(() => expect(rename).toHaveBeenCalled());
    await end('illisible');
    answer();
    await late;
    await vi.waitFor(() => expect(files('out')).toEqual([]));
  });

  test('cut short by the end of the program leaves nothing either, but for what somebody has gone on with', async () => {
    const { convert } = await arrived();
    await convert('a.pdf', 'a1.pdf', 'a2.pdf');
    appendFileSync(at('out/a2.pdf'), 'annoté');
    await arrived();
    expect(files('out')).toEqual(['a2.pdf']);
  });

  test('cut short leaves nothing either when its output folder is away at the next start', async () => {
    await (await arrived()).convert('a.pdf', 'a.pdf');
    renameSync(at('out'), at('away'));
    const { ask, convert } = await arrived();
    const token = await ask('beginConversion', at('in/a.pdf'));
    await expect(ask('writeConverted', token, at('out'), 'a.pdf', bytes('a'))).rejects.toThrow('introuvable');
    expect(await ask('endConversion', token, 'introuvable')).toMatchObject({ is: 'held' });
    renameSync(at('away'), at('out'));
    await (await convert('a.pdf', 'a.pdf')).end();
    expect(files('out')).toEqual(['a.pdf']);
  });

  test('cut short just when its result is there leaves nothing', async () => {
    const { convert } = await arrived();
    const isThere = new Promise<void>(resolve => {
      insteadOfMove('out', async (from, to, really) => {
        await really(from, to);
        resolve();
        await new Promise(() => {});
      });
    });
    void convert('a.pdf', 'a1.pdf');
    await isThere;
    expect(files('out')).toEqual(['a1.pdf']);
    await arrived();
    expect(files('out')).toEqual([]);
  });

  test('waits for its output folder: nothing is put away, and nothing is left there by halves', async () => {
    const { convert, ask, look, closed } = await arrived();
    const { token, end } = await convert('a.pdf', 'a1.pdf');
    rmSync(at('out'), { recursive: true });
    await expect(ask('writeConverted', token, at('out'), 'a2.pdf', bytes('a2'))).rejects.toThrow('introuvable');
    expect(await end('illisible')).toEqual({ is: 'held', reason: expect.stringContaining('est introuvable — ') });
    await look();
    expect([closed(), files('in')]).toEqual([expect.stringContaining('introuvable'), ['a.pdf']]);
    mkdirSync(at('out'));
    await vi.waitFor(async () => {
      await look();
      expect(closed()).toBe('');
    });
    const again = await convert('a.pdf', 'a1.pdf', 'a2.pdf');
    await again.end();
    expect([files('in'), files('out')]).toEqual([['Traités/a.pdf'], ['a1.pdf', 'a2.pdf']]);
  });

  test('of a page that closes while it begins holds nothing up', async () => {
    const core = start();
    const { page, ask } = await arrived(core);
    const begun = ask('beginConversion', at('in/a.pdf'));
    page.close();
    await begun;
    expect((await (await arrived(core)).convert('a.pdf')).token).toEqual(expect.any(String));
  });

  testWith.links('moves its file to no folder that a link leads to', async () => {
    mkdirSync(at('elsewhere'));
    symlinkSync(at('elsewhere'), at('in/Traités'));
    const { end } = await (await arrived()).convert('a.pdf', 'a.pdf');
    expect(await end()).toEqual({ is: 'stuck', reason: expect.stringContaining('« Traités » y est un lien') });
    expect([files('in'), files('elsewhere'), files('out')]).toEqual([['a.pdf'], [], ['a.pdf']]);
  });

  test('of a file that was still growing does not count', async () => {
    const { convert, wait } = await arrived();
    const { end } = await convert('a.pdf', 'a.pdf');
    appendFileSync(at('in/a.pdf'), 'la suite %%EOF');
    expect(await end()).toEqual({ is: 'unfinished' });
    expect([files('in'), files('out')]).toEqual([['a.pdf'], []]);
    await wait();
    await (await convert('a.pdf', 'a.pdf')).end();
    expect([files('in'), files('out')]).toEqual([['Traités/a.pdf'], ['a.pdf']]);
  });

  test('that crashes its page again and again is given up', async () => {
    const core = start();
    for (let times = 0; times < 3; times++) {
      const { page, convert } = await arrived(core);
      await convert('a.pdf', 'a.pdf');
      page.gone.emit('crashed', 1);
      await vi.waitFor(() => expect(files('out')).toEqual([]));
    }
    await vi.waitFor(() => expect(files('in')).toEqual(['Traités/Non convertis/a.pdf']));
    await vi.waitFor(async () => {
      // Once it is on the disk.
      const next = start()();
      await next.look();
      expect(next.failed).toMatchObject([{ name: 'a.pdf', reason: expect.stringContaining('3 fois') }]);
    });
  });

  test('is not repeated either when its whole folder goes and comes back', async () => {
    const { end } = await (await arrived()).convert('a.pdf', 'a.pdf');
    renameSync(at('in'), at('away'));
    expect(await end()).toMatchObject({ is: 'stuck' });
    const { look, moved } = start()();
    await expect(look()).rejects.toThrow('introuvable');
    renameSync(at('away'), at('in'));
    await vi.waitFor(async () => {
      expect(await look(60)).toEqual([]);
      expect(moved).toHaveLength(1);
    });
  });

  test('that has failed is told again after an abrupt end', async () => {
    const { convert, look, failed } = await arrived();
    await (await convert('a.pdf')).end('page illisible');
    await look();
    expect(failed).toEqual([]);
    const next = start()();
    await next.look();
    await next.look();
    const location = at('in/Traités/Non convertis/a.pdf');
    expect(next.failed).toEqual([{ name: 'a.pdf', location, reason: 'page illisible' }]);
  });

  test('that has failed keeps its file apart, until it succeeds', async () => {
    const { convert } = await arrived();
    const location = at('in/Traités/Non convertis/a.pdf');
    expect(await (await convert('a.pdf')).end('protégé')).toEqual({ is: 'stored', location });
    expect(await (await convert('Traités/Non convertis/a.pdf')).end('protégé')).toEqual({ is: 'stored', location });
    await (await convert('Traités/Non convertis/a.pdf', 'a.pdf')).end();
    expect([files('in'), files('out')]).toEqual([['Traités/a.pdf'], ['a.pdf']]);
  });

  test('of a file whose writer goes on after a long pause is made anew', async () => {
    const { convert, wait, look } = await arrived();
    writeFileSync(at('in/scan.txt'), 'Page 1');
    await wait();
    await (await convert('scan.txt', 'scan.pdf')).end();
    expect(files('in')).toEqual(['Traités/scan.txt', 'a.pdf']);
    appendFileSync(at('in/Traités/scan.txt'), 'Page 2');
    await look();
    await vi.waitFor(() => expect([files('in'), files('out')]).toEqual([['a.pdf', 'scan.txt'], []]));
    await wait();
    await (await convert('scan.txt', 'scan.pdf')).end();
    expect([files('in'), files('out')]).toEqual([['Traités/scan.txt', 'a.pdf'], ['scan.pdf']]);
  });

  testWith.links('of a file whose writer goes on brings back nothing from where a link leads', async () => {
    const { convert, wait, look } = await arrived();
    writeFileSync(at('in/scan.txt'), 'Page 1');
    await wait();
    await (await convert('scan.txt', 'scan.pdf')).end();
    mkdirSync(at('secret'));
    writeFileSync(at('secret/scan.txt'), 'Page 1, secrète');
    renameSync(at('in/Traités'), at('in/away'));
    symlinkSync(at('secret'), at('in/Traités'));
    for (let looks = 0; looks < 5; looks++) await look();
    expect([files('secret'), files('in')]).toEqual([['scan.txt'], ['a.pdf', 'away/scan.txt']]);
  });

  test('that fails counts at once, unless more of the file may come', async () => {
    const { convert, wait } = await arrived();
    expect(await (await convert('a.pdf')).end('illisible')).toMatchObject({ is: 'stored' });
    writeFileSync(at('in/a.txt'), 'Tex');
    await wait();
    expect(await (await convert('a.txt')).end('illisible')).toEqual({ is: 'unfinished' });
    expect(await wait()).toBeGreaterThanOrEqual(15);
    expect(await (await convert('a.txt')).end('illisible')).toMatchObject({ is: 'stored' });
  });

  testWith.links('works in a folder that its user has chosen by a link', async () => {
    symlinkSync(at('in'), at('link'));
    const { look, ask } = start()(undefined, 'w', 'out', at('link'));
    await look();
    await look();
    const token = await ask('beginConversion', at('link/a.pdf'));
    await ask('writeConverted', token, at('out'), 'a.pdf', bytes('a'));
    expect(await ask('endConversion', token, '')).toEqual({ is: 'stored', location: at('link/Traités/a.pdf') });
  });

  test('is the only one, also when another program or its user has moved the file', async () => {
    const { convert, ask } = await arrived();
    const { end } = await convert('a.pdf', 'a.pdf');
    expect(await ask('beginConversion', at('in/a.pdf'))).toBeNull();
    mkdirSync(at('in/Traités'));
    writeFileSync(at('in/Traités/a.pdf'), 'de la veille');
    // The other one is faster by a moment.
    writeFileSync(at('out/a (2).pdf'), 'de l’autre');
    insteadOfMove('in/Traités', async (from, to, really) => {
      await really(from, at('in/Traités/a (3).pdf'));
      await really(from, to);
    });
    expect([await end(), files('out')]).toEqual([{ is: 'gone' }, ['a (2).pdf']]);
    expect(files('in')).toEqual(['Traités/a (3).pdf', 'Traités/a.pdf']);
    rmSync(at('out/a (2).pdf'));

    writeFileSync(at('in/b.pdf'), '%%EOF');
    const other = await convert('b.pdf', 'b.pdf');
    rmSync(at('in/b.pdf'));
    expect([await other.end(), files('out')]).toEqual([{ is: 'stored', location: at('in/b.pdf') }, ['b.pdf']]);
    expect(await ask('beginConversion', at('in/b.pdf'))).toBeNull();
  });

  test('stays when another program has failed and moved the file', async () => {
    const { end } = await (await arrived()).convert('a.pdf', 'a.pdf');
    writeFileSync(at('out/b.pdf'), 'autre fichier');
    mkdirSync(at('in/Traités'));
    renameSync(at('in/a.pdf'), at('in/Traités/a.pdf'));
    expect(await end()).toEqual({ is: 'stored', location: at('in/Traités/a.pdf') });
    expect(files('out')).toEqual(['a.pdf', 'b.pdf']);
  });

  test.each([true, false])(
    'whose drive was away is neither repeated nor left by halves (had ended: %s)',
    async hadEnded => {
      const { end } = await (await arrived()).convert('a.pdf', 'a.pdf');
      const drive = (from: string, to: string) => ['in', 'out'].map(name => renameSync(at(name + from), at(name + to)));
      drive('', '-');
      if (hadEnded) expect(await end()).toMatchObject({ is: 'stuck' });
      const { look, wait, convert, moved } = start()();
      await expect(look()).rejects.toThrow('introuvable');
      drive('-', '');
      if (hadEnded) {
        await vi.waitFor(async () => {
          expect(await look(60)).toEqual([]);
          expect(moved).toHaveLength(1);
        });
      } else {
        await wait();
        await (await convert('a.pdf', 'a.pdf')).end();
      }
      expect([files('in'), files('out')]).toEqual([['Traités/a.pdf'], ['a.pdf']]);
    },
  );

  test('is not repeated when its file can’t be moved, not even after a new start', async () => {
    const { end } = await (await arrived()).convert('a.pdf', 'a.pdf');
    lockNext();
    expect(await end()).toEqual({ is: 'stuck', reason: expect.any(String) });

    const { look, ask, wait, moved } = start()();
    lockNext();
    await vi.waitFor(async () => {
      expect(await look(60)).toEqual([]);
      expect(moved).toEqual([{ from: at('in/a.pdf'), to: at('in/Traités/a.pdf') }]);
    });
    expect(readFileSync(at('out/a.pdf'), 'utf8')).toBe('a.pdf');

    // The same name, with another content.
    lockNext();
    writeFileSync(at('in/a.pdf'), 'un %%EOF');
    await wait();
    await ask('putAway', at('in/a.pdf'), true);
    writeFileSync(at('in/a.pdf'), 'autre %%EOF');
    await vi.waitFor(async () => expect(await look(60)).toEqual(['a.pdf']));
  });

  test('of a folder that refuses its files costs little: some are tried at a time, and all in turn', async () => {
    const names = Array.from({ length: 60 }, (_, index) => `${index}.pdf`);
    for (const name of names) writeFileSync(at(`in/${name}`), '%%EOF');
    const { ask, wait, look, moved } = start()();
    await wait();
    let tried: string[] = [];
    const really = vi.mocked(rename).getMockImplementation() as typeof rename;
    onTestFinished(() => void vi.mocked(rename).mockImplementation(really));
    vi.mocked(rename).mockImplementation(async (from, to) => {
      if (folderOf(to) !== at('in/Traités')) return really(from, to);
      tried.push(String(from));
      throw Object.assign(new Error(), { code: 'EXDEV' });
    });
    for (const name of names) await ask('putAway', at(`in/${name}`), true);

    tried = [];
    await look(60);
    await vi.waitFor(() => expect(tried).toHaveLength(50));
    await vi.waitFor(async () => {
      await look(60);
      expect(tried.length).toBeGreaterThanOrEqual(60);
    });
    expect(new Set(tried.slice(0, 60)).size).toBe(60);

    vi.mocked(rename).mockImplementation(really);
    await vi.waitFor(async () => {
      await look(60);
      expect(moved).toHaveLength(60);
    });
  });
});

describe.runIf(process.platform === 'win32')('on Windows', () => {
  beforeEach(() => writeFileSync(at('in/a.pdf'), '%%EOF'));
  const READING = 1;

  test('a file that nobody else may read waits, and counts neither as converted nor as failed', async () => {
    const { look, wait, convert } = start()();
    let release = await holdFile(at('in/a.pdf'), 0);
    for (let looks = 0; looks < 5; looks++) expect(await look(1000)).toEqual([]);
    release();
    await wait();

    const { end } = await convert('a.pdf');
    release = await holdFile(at('in/a.pdf'), 0);
    expect(await end('illisible')).toEqual({ is: 'unfinished' });
    expect(await look(1000)).toEqual([]);
    release();
    await wait();
    expect(await (await convert('a.pdf', 'a.pdf')).end()).toMatchObject({ is: 'stored' });
  });

  test('a file that is open elsewhere is converted once, and moved later, however the folder is spelled', async () => {
    const { wait, convert } = start()();
    await wait();
    const { end } = await convert('a.pdf', 'a.pdf');
    const release = await holdFile(at('in/a.pdf'), READING);
    expect(await end()).toEqual({ is: 'stuck', reason: expect.stringContaining('ouvert dans un autre programme') });

    const input = `${at('IN').toUpperCase().replaceAll('\\', '/')}/`;
    const { look, moved } = start()(undefined, 'other', 'out', input);
    expect([await look(60), await look(60)]).toEqual([[], []]);
    release();
    await vi.waitFor(async () => {
      expect(await look(60)).toEqual([]);
      expect(moved).toHaveLength(1);
    });
    expect([files('in'), files('out')]).toEqual([['Traités/a.pdf'], ['a.pdf']]);
  });
});

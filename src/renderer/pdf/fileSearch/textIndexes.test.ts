/*
 * Runs the text indexes over a played disk with three small PDFs, from creation through update and
 * search to failure. Each test begins with a fresh disk, and the tabs it opens meet through that
 * disk. `find` and `update` open a new tab unless given one, so what a new tab finds must have
 * been saved before. Between two updates, tests change `disk.files` or `away`, then check what the
 * index kept, dropped or read again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { indexFiles } from '../../../../test/indexFiles';
import { playPlatform } from '../../../../test/playPlatform';
import { watchQuestions } from '../../../../test/workersInNode';
import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import { EMPTY_INDEX, type IndexSettings, newIndex } from '../../../core/search/textIndex/indexSettings';
import { createTextIndexes } from './textIndexes';

const INDEX = '/partage/notes.oxindex';
const page = (text: string) => handmade('A', { Atext: `<<>> stream BT /F 9 Tf 9 99 Td (${text}) Tj ET` });

let disk: ReturnType<typeof playPlatform>;
/** Folders that can't be listed. */
let away: string[];
const openTab = () => createTextIndexes(disk.platform);

beforeEach(() => {
  away = [];
  // `disk` does not hold the new platform yet while this argument is built, so `indexFiles` takes
  // a function that looks it up later.
  disk = playPlatform({
    ...indexFiles(() => disk),
    async textIndexList(folder) {
      // A folder that is away gives no files but is named as unlisted, which sets it apart from
      // one that is listed and empty.
      if (away.includes(folder)) return { files: [], unlisted: [folder] };
      const inside = [...disk.files].filter(([path]) => path.startsWith(`${folder}/`) && path.endsWith('.pdf'));
      // With `mtime` fixed at 1, a changed file shows only by its size: a test must replace a page
      // with one of another length.
      return { files: inside.map(([location, { length }]) => ({ location, size: length, mtime: 1 })), unlisted: [] };
    },
  });
  disk.files.set('/n/a.pdf', page('Mammouth'));
  disk.files.set('/n/b.pdf', page('Cheval'));
  disk.files.set('/m/c.pdf', page('Renne'));
});

const silent = () => {};
const update = (tab = openTab(), mode: 'update' | 'rebuild' | 'purge' = 'update') =>
  tab.update(INDEX, mode, silent, new AbortController().signal);
async function find(text: string, tab = openTab(), locations = [INDEX]) {
  const query: IndexQuery = { mode: 'any', text, options: {}, bookmarks: true, comments: true, criteria: [] };
  const { hits, errors } = await tab.search(locations, query);
  // Failures follow the hits as "name : message", so a list of bare names also proves that nothing
  // failed.
  return [...hits.map(({ name }) => name), ...errors.map(({ name, message }) => `${name} : ${message}`)];
}
async function start(settings: Partial<IndexSettings> = {}) {
  const tab = openTab();
  await tab.create(INDEX, { ...newIndex('Notes'), folders: ['/n', '/m'], ...settings });
  return tab;
}

test('files are read once, and found by another tab', async () => {
  const tab = await start();
  expect(await update(tab)).toMatchObject({ index: { fileCount: 3 }, unread: [], unlisted: [] });
  expect(await find('mammouth renne')).toEqual(['c.pdf', 'a.pdf']);
  const read = vi.spyOn(disk.core, 'fileContent');
  disk.files.set('/n/b.pdf', page('Un cheval'));
  disk.files.delete('/n/a.pdf');
  await update(tab);
  // a.pdf is gone and c.pdf has its old size, which leaves b.pdf alone to be read.
  expect(read.mock.calls).toEqual([['/n/b.pdf']]);
  expect(await find('mammouth cheval')).toEqual(['b.pdf']);
});

test.each(['update', 'rebuild', 'purge'] as const)('"%s" while a folder is away loses nothing of it', async mode => {
  const tab = await start();
  await update(tab);
  away = ['/n'];
  // The 3 are a.pdf and b.pdf, kept from the first update, and c.pdf, whose folder can still be
  // listed.
  expect(await update(tab, mode)).toMatchObject({ index: { fileCount: 3 }, unlisted: ['/n'] });
  expect(await find('mammouth')).toEqual(['a.pdf']);
});

test('a busy file keeps its text and is tried again; one that is no PDF is named each time', async () => {
  const tab = await start();
  await update(tab);
  disk.files.set('/n/a.pdf', page('Un mammouth'));
  disk.files.set('/n/d.pdf', new Uint8Array(5));
  // The first read gives a string instead of bytes, which marks a.pdf as busy, so its old entry
  // stays. Later reads reach the real function.
  const read = vi.spyOn(disk.core, 'fileContent').mockResolvedValueOnce('locked');
  const { unread } = await update(tab);
  expect(unread.map(({ name }) => name)).toEqual(['a.pdf', 'd.pdf']);
  expect(await find('mammouth')).toEqual(['a.pdf']);
  read.mockClear();
  expect((await update(tab)).unread).toHaveLength(1);
  expect(read.mock.calls.flat()).toEqual(['/n/a.pdf', '/n/d.pdf']);
});

test('two tabs that change one index lose nothing of each other', async () => {
  const [one, other] = [await start(), openTab()];
  // The other tab now holds the index without files, so its change below starts from a copy older
  // than what `update` saves.
  const { settings } = await other.read(INDEX);
  await update(one);
  await Promise.all([
    one.change(INDEX, settings, { ...settings, title: 'Autres notes' }),
    other.change(INDEX, settings, { ...settings, stopWords: ['le'] }),
  ]);
  expect(await openTab().read(INDEX)).toMatchObject({
    fileCount: 3,
    settings: { title: 'Autres notes', stopWords: ['le'] },
  });
});

test('an index that can’t be read is named, and never written over', async () => {
  const tab = await start();
  await update(tab);
  const broken = (disk.files.get(INDEX) as Uint8Array).slice(0, -9);
  disk.files.set(INDEX, broken);
  const message = 'Index illisible ou introuvable à cet emplacement.';
  await expect(update(tab)).rejects.toThrow(message);
  await expect(tab.change(INDEX, EMPTY_INDEX, newIndex('x'))).rejects.toThrow(message);
  expect(await find('cheval')).toEqual([`notes.oxindex : ${message}`]);
  // `toBe` compares identity: even an equal copy written back would fail here.
  expect(disk.files.get(INDEX)).toBe(broken);
  disk.files.delete(INDEX);
  await expect(openTab().read(INDEX)).rejects.toThrow(message);
});

test('a stopped update keeps what it has read', async () => {
  const tab = await start();
  const stop = new AbortController();
  const { fileContent } = disk.core;
  const put = watchQuestions('searchIndexes', 'put');
  vi.spyOn(disk.core, 'fileContent').mockImplementation(async path => {
    if (path === '/m/c.pdf') {
      // Aborting only after two `put` questions makes the count of 2 certain: a.pdf and b.pdf are
      // in, c.pdf is still being read.
      await vi.waitUntil(() => put.length === 2);
      stop.abort();
    }
    return fileContent(path);
  });
  expect(await tab.update(INDEX, 'update', silent, stop.signal)).toMatchObject({ index: { fileCount: 2 } });
  expect(await openTab().read(INDEX)).toMatchObject({ fileCount: 2 });
});

test('the index of the workstation begins by itself', async () => {
  const tab = openTab();
  // No `create` comes before this: here a missing file gives empty settings, not an error.
  expect(await tab.read('')).toEqual({ settings: EMPTY_INDEX, fileCount: 0 });
  await tab.change('', EMPTY_INDEX, { ...EMPTY_INDEX, folders: ['/m'] });
  expect((await tab.update('', 'update', silent, new AbortController().signal)).index.fileCount).toBe(1);
  expect(await find('renne', openTab(), [''])).toEqual(['c.pdf']);
});

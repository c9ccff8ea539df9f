import { describe, expect, test } from 'vitest';
import { joinBytes } from '../../../shared/joinBytes';
import { FULL_CONTENT } from '../indexedKinds';
import { gunzip, gzip } from './gzip';
import { indexChanges } from './indexChanges';
import { fromIndexPath, isUnder, toIndexPath } from './indexPaths';
import { type IndexQuery, prepareQuery, queryWords } from './indexQuery';
import { EMPTY_INDEX, type IndexSettings, mergeSettings, newIndex } from './indexSettings';
import { fileToKeep, type IndexedFile, IndexUnreadable, type MemoryIndex, readIndex, writeIndex } from './memoryIndex';
import { searchIndexes } from './searchIndexes';

const file = (location: string, ...pages: string[]): IndexedFile => ({
  location,
  name: location.replace(/.*[\\/]/, ''),
  size: 9,
  mtime: 1000,
  pages,
  props: {},
  indexed: ['bookmarks', 'comments', 'attachments', 'signatures', 'fields', 'metadata'],
});

function indexOf(settings: Partial<IndexSettings>, ...files: IndexedFile[]): MemoryIndex {
  const kept = files.map(one => [one.location.toLowerCase(), fileToKeep(one, '')] as const);
  return { settings: { ...newIndex('Essai'), ...settings }, files: new Map(kept) };
}

async function* inPieces(bytes: Uint8Array, length: number) {
  for (let at = 0; at < bytes.length; at += length) yield bytes.subarray(at, at + length);
}
async function all(parts: AsyncIterable<Uint8Array>) {
  const list: Uint8Array[] = [];
  for await (const part of parts) list.push(part);
  return joinBytes(list);
}
const bytesOf = (text: string) => new TextEncoder().encode(text);
const readText = (text: string, base = '', piece = 7) => readIndex(inPieces(bytesOf(text), piece), base);

describe('the file', () => {
  const stored = {
    version: 1,
    title: 'Archives "2026" \\',
    folders: ['.', 'D:\\Autres'],
    excluded: ['vieux/plans'],
    files: {
      'notes/a.pdf': { location: 'Notes/A.pdf', name: 'A.pdf', size: 5, mtime: 1.5, pages: ['un { "deux" \\', 'é'] },
      'd:\\b.pdf': { location: 'D:\\B.pdf', name: 'B.pdf', size: 6, mtime: 2, pages: [], indexed: ['fields'] },
      broken: { location: 'x', pages: 'none' },
    },
    updated: '2026-01-31T10:00:00.000Z',
  };

  test('is read in pieces of any length, with its paths below its own folder', async () => {
    const text = JSON.stringify(stored);
    for (const piece of [1, 7, 64, 1e6]) {
      const { settings, files } = await readText(text, 'C:\\Docs', piece);
      expect(settings).toEqual({
        title: stored.title,
        folders: ['C:\\Docs', 'D:\\Autres'],
        excluded: ['C:\\Docs\\vieux\\plans'],
        updated: stored.updated,
      });
      expect([...files.keys()]).toEqual(['c:\\docs\\notes\\a.pdf', 'd:\\b.pdf']);
    }
  });

  test('comes back as it was, and finds its documents at a new place', async () => {
    const index = await readText(JSON.stringify(stored), 'C:\\Docs');
    const added = file('C:\\Docs\\Été\\c.pdf', 'trois');
    index.files.set('c:\\docs\\été\\c.pdf', fileToKeep(added, 'C:\\Docs'));
    const packed = await all(gzip(writeIndex(index, 'C:\\Docs')));
    const { broken: _, ...files } = stored.files;
    expect(JSON.parse(new TextDecoder().decode(await all(gunzip([packed]))))).toEqual({
      ...stored,
      files: { ...files, 'été/c.pdf': { ...added, location: 'Été/c.pdf' } },
    });
    const moved = await readIndex(gunzip([packed]), '/srv/docs');
    expect([...moved.files.values()].map(({ location }) => location)).toEqual([
      '/srv/docs/Notes/A.pdf',
      'D:\\B.pdf',
      '/srv/docs/Été/c.pdf',
    ]);
  });

  test.each([
    ['another version', '{"version":2,"folders":[],"files":{}}'],
    ['no folders', '{"version":1,"files":{}}'],
    ['a list of files', '{"version":1,"folders":[],"files":[{"a":1}]}'],
    ['a text that ends early', '{"version":1,"folders":[],"files":{"a":{"location":"a'],
    ['no JSON', 'version 1'],
    ['nothing', ''],
  ])('%s is no index', async (_, text) => {
    await expect(readText(text)).rejects.toThrow(IndexUnreadable);
  });

  test('cut off or damaged, it is no index either', async () => {
    const whole = await all(gzip([bytesOf(JSON.stringify(stored))]));
    await expect(readIndex(gunzip([whole.subarray(0, -20)]), '')).rejects.toThrow(IndexUnreadable);
    await expect(readIndex(gunzip([bytesOf('{"version":1}')]), '')).rejects.toThrow(IndexUnreadable);
  });
});

test.each([
  ['C:\\Docs', 'C:\\Docs\\', '.'],
  ['C:\\DOCS\\a\\b.pdf', 'c:\\docs', 'a/b.pdf'],
  ['C:\\Docs2\\b.pdf', 'C:\\Docs', 'C:\\Docs2\\b.pdf'],
  ['\\\\srv\\part\\a.pdf', '\\\\srv\\part', 'a.pdf'],
  ['/home/a/b.pdf', '/home', 'a/b.pdf'],
  ['C:\\a.pdf', 'C:\\', 'a.pdf'],
])('%s in an index of %s is %s', (path, base, stored) => {
  expect(toIndexPath(path, base)).toBe(stored);
  expect(fromIndexPath(stored, base).toLowerCase()).toBe(path.toLowerCase());
});

describe('an update', () => {
  const present = { location: 'C:\\d\\A.pdf', size: 9, mtime: 1001 };
  const known = indexOf(
    { folders: ['C:\\d', 'N:\\'] },
    file('C:\\d\\a.pdf', 'x'),
    file('C:\\d\\b.pdf', 'x'),
    file('N:\\c.pdf', 'x'),
  );
  const change = (index: MemoryIndex, files = [present], unlisted: string[] = []) => {
    const { stale, gone } = indexChanges(index, { files, unlisted });
    return [stale.map(({ location }) => location), gone];
  };

  test.each([
    ['as it was', {}, 0],
    ['another size', { size: 8 }, 1],
    ['another time', { mtime: 1001.5 }, 1],
  ])('with a file of %s', (_, changed, count) => {
    expect(change(known, [{ ...present, ...changed }])[0]).toHaveLength(count);
  });

  test('reads again what could not be read, and what lacks a kind', () => {
    expect(change(indexOf({}, file('C:\\d\\a.pdf')))[0]).toEqual(['C:\\d\\A.pdf']);
    const old = file('C:\\d\\a.pdf', 'x');
    delete (old as { indexed?: unknown }).indexed;
    expect(change(indexOf({}, old))[0]).toEqual(['C:\\d\\A.pdf']);
  });

  test('reads both files whose names differ in capitals, where these count', () => {
    const index = indexOf({}, file('/d/avis.pdf', 'x'));
    expect(change(index, [{ ...present, location: '/d/Avis.pdf' }])).toEqual([['/d/Avis.pdf'], ['/d/avis.pdf']]);
  });

  test('loses nothing of a folder that could not be listed, unless it is excluded now', () => {
    expect(change(known)[1]).toEqual(['c:\\d\\b.pdf', 'n:\\c.pdf']);
    expect(change(known, [present], ['N:\\'])[1]).toEqual(['c:\\d\\b.pdf']);
    const excluded = { ...known, settings: { ...known.settings, excluded: ['N:\\'] } };
    expect(change(excluded, [present], ['N:\\'])[1]).toHaveLength(2);
  });
});

test('a folder has what is under it, and not what only begins like it', () => {
  const inside = ['C:\\Docs\\Archives\\2019', 'c:/docs/archives', 'C:\\Docs\\Archives2', 'C:\\Docs'];
  expect(inside.map(path => isUnder(path, 'C:\\Docs\\Archives\\'))).toEqual([true, false, false, false]);
  expect(isUnder('C:\\a', '')).toBe(false);
});

test('two who change an index at the same time lose nothing of each other', () => {
  const before = { ...EMPTY_INDEX, title: 'A', folders: ['1', '2'], stopWords: ['le'] };
  const theirs = mergeSettings(before, before, { ...before, title: 'B', folders: ['1', '2', '3'] });
  const both = mergeSettings(theirs, before, { ...before, folders: ['2', '4'], stopWords: [], content: FULL_CONTENT });
  expect(both).toEqual({ title: 'B', folders: ['2', '3', '4'], stopWords: [], content: FULL_CONTENT, updated: '' });
});

describe('a search', () => {
  const documents = [
    { ...file('C:\\a.pdf', 'Le budget de la déli-\nbération', 'Budget 2026'), props: { title: 'Budget' } },
    { ...file('C:\\b.pdf', 'Le marché'), comments: ['Budget vu'], bookmarks: [{ title: 'Budget', page: null }] },
    { ...file('C:\\c.pdf', 'rien'), fields: ['service : Marché'] },
  ];
  const index = indexOf({ stopWords: ['le'] }, ...documents);

  function find(text: string, asked: Partial<IndexQuery> = {}, indexes = [index]) {
    const query = { mode: 'any', text, options: {}, bookmarks: true, comments: true, criteria: [], ...asked } as const;
    const search = searchIndexes(indexes, query, (props, [asked]) => props.title === asked?.value);
    const found: string[] = [];
    for (let next = search.next(); ; next = search.next()) {
      if (next.done) return { found, ...next.value };
      for (const { name, pageNumber, kind, excerpt } of next.value)
        found.push(`${name[0]}${pageNumber ?? ''} ${kind} ${excerpt.before}[${excerpt.match}]`);
    }
  }

  test.each([
    ['any', 'délibération', ['a1 text Le budget de la [déli-bération]']],
    ['any', 'marché rien', ['b1 text Le [marché]', 'c1 text [rien]', 'c field service : [Marché]']],
    ['exact', 'budget vu;budget 2026', ['a2 text [Budget 2026]', 'b1 comment [Budget vu]']],
    ['all', 'budget marché', ['b1 text Le [marché]', 'b1 comment [Budget]', 'b bookmark [Budget]']],
    ['boolean', 'budget -marché', ['a1 text Le [budget]', 'a2 text [Budget]', 'a property Titre : [Budget]']],
    ['boolean', '2000..2030', ['a2 text Budget [2026]']],
    ['boolean', 'marché ^ rien', ['b1 text Le [marché]']],
  ] as const)('for %s of "%s"', (mode, text, expected) => {
    expect(find(text, { mode }).found).toEqual(expected);
  });

  test('leaves out the words that an index ignores, as they are written there', () => {
    expect(find('le le Le')).toMatchObject({ found: ['a1 text [Le]', 'b1 text [Le]'], ignored: ['le'] });
  });

  test('with a condition alone gives each file once, and a file of two indexes counts in the first', () => {
    const criteria = [{ field: 'title', op: 'equals', value: 'Budget' }] as const;
    expect(find('', { criteria }, [index, index]).found).toEqual(['a file [a.pdf]']);
    const { props: _, ...old } = documents[0] as IndexedFile;
    expect(find('', { criteria }, [indexOf({}, old)]).errors).toEqual([
      { name: '1 fichier(s)', message: expect.stringMatching(/^indexé\(s\) sans leurs propriétés/) },
    ]);
  });

  test('for an expression that is not complete says so', () => {
    expect(find('(budget', { mode: 'boolean' })).toMatchObject({ found: [], errors: [{ name: 'Requête' }] });
    expect(
      prepareQuery({ mode: 'boolean', text: ' ', options: {}, bookmarks: true, comments: true, criteria: [] })?.leaves,
    ).toEqual([]);
  });

  test('takes phrases as they are marked', () => {
    expect(queryWords('« bon de commande » facture; "à payer" 5"')).toEqual([
      'bon de commande',
      'facture',
      'à payer',
      '5"',
    ]);
  });
});

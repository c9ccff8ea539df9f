import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { storedId } from '../document/attachment';
import { bookmarksFromOutlines } from '../document/bookmarks';
import type { LinkTarget } from '../document/linkTarget';
import type { Pages } from '../document/pageList';
import { placeholderId } from '../document/pageRef';
import { moveWithText, setNewLinks, setTextEdit, takeLink } from '../opening/pageEdits';
import { annotations } from '../pdf/annotations';
import { numbersAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { makeEdit } from '../text/edits/makeEdit';
import { type TextBlock, textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { readNamedDests } from './destinations';
import { type ReadLink, readForeignLinks, readNewLinks } from './linkAnnotations';
import { destinationsFromSources, sortDestinations, uniqueDestName } from './namedDestinations';
import type { NewLink } from './newLink';
import { readOutline } from './readOutline';

/** The pages have the ids that links are read back with. */
async function writeAndRead(links: Partial<NewLink>[]) {
  const { page, save } = await opened(richPdf('A', { A1: '', file: '<</UF(Facture é.xml)/EF<</F @invoice>>>>' }));
  const target = { kind: 'command', command: 'GoBack' } as const;
  const newLinks = links.map((link): NewLink => ({ id: 'l(1', rect: [1, 2, 30, 40], target, ...link }));
  const built = await save([page(0, { id: '#0', newLinks }), page(1, { id: '#1' })]);
  const read = readNewLinks((await openPdf(built.bytes)).getPage(0), placeholderId);
  return { ...built, newLinks, read: read.map(({ link }) => link) };
}

describe('a link drawn here', () => {
  test.each<[LinkTarget, string]>([
    [{ kind: 'page', pageId: '#1' }, '[p2 /XYZ 0 200 null]'],
    [{ kind: 'page', pageId: '#1', zoom: 'width', top: 50 }, '[p2 /FitH 50]'],
    [{ kind: 'dest', name: 'intro' }, 'u:intro = </D [p1'],
    [
      { kind: 'url', url: 'https://a.fr/%2F)/S/JavaScript/JS(x' },
      '</S /URI /URI u:https://a.fr/%2F)/S/JavaScript/JS(x>',
    ],
    [{ kind: 'file', path: '../é (1.pdf', page: 3 }, '/D [p3 /Fit] /F </F u:../é (1.pdf'],
    [{ kind: 'file', path: 'C:/a.xlsx' }, '/Launch'],
    [{ kind: 'attachment', name: 'Facture é.xml' }, '/N u:facture.xml'],
    [{ kind: 'form', action: { kind: 'reset', fields: ['a'], except: true } }, '/ResetForm'],
  ])('to %j is written and read back, alone and in a chain', async (target, written) => {
    const { has, newLinks, read } = await writeAndRead([{ target }, { target, then: [target, target] }]);
    expect(has.links[0]).toContain(written);
    expect(read).toEqual(newLinks);
  });

  test('keeps its look', async () => {
    const style = { visible: true, color: [1, 0, 0], width: 2, dash: 'dashed', highlight: 'push' } as const;
    const { newLinks, read } = await writeAndRead([{ style, locked: true, window: 'same' }]);
    expect(read).toEqual(newLinks);
  });

  test.each<LinkTarget>([
    { kind: 'page', pageId: 'deleted' },
    { kind: 'dest', name: 'jamais' },
    { kind: 'url', url: 'javascript:alert(1)' },
    { kind: 'file', path: 'a.exe' },
    { kind: 'command', command: 'Quit' as never },
    { kind: 'form', action: { kind: 'url', url: 'file:///a' } },
  ])('to %j is not written, nor is that step of a chain', async target => {
    const { read } = await writeAndRead([{ target }, { then: [target] }]);
    expect(read.map(link => [link.target.kind, link.then])).toEqual([['command', undefined]]);
  });
});

test('of two attachments with one name, links and bookmarks lead to the one that was chosen', async () => {
  const { page, save } = await opened(
    handmade('A', {
      catalog: '/Names<</EmbeddedFiles<</Names[(k1)@one(k2)@two]>>>>',
      one: '<</UF(a.txt)/EF<</F @data>>>>',
      two: '<</UF(a.txt)/EF<</F @data>>>>',
      data: '<<>> stream x',
    }),
  );
  const id = storedId({ sourceId: page(0).sourceId, rank: 1 });
  const action = { kind: 'attachment', name: 'a.txt', id } as const;
  const newLinks: NewLink[] = [{ id: 'l', rect: [0, 0, 9, 9], target: action }];
  const bookmark = { id: 'b', title: 'Annexe', pageId: null, action, open: false, children: [] };
  const { bytes, has } = await save([page(0, { newLinks })], { outline: [bookmark] });
  expect([...has.links, ...has.bookmarks].map(line => /\/N u:(\w+)/.exec(line)?.[1])).toEqual(['k2', 'k2']);

  const doc = await openPdf(bytes);
  expect(readNewLinks(doc.getPage(0), placeholderId)[0]?.link.target).toEqual({ ...action, id: '#1' });
  const [read] = bookmarksFromOutlines([{ sourceId: 's', items: readOutline(doc) }], [page(0, { sourceId: 's' })]);
  expect(read?.action).toEqual({ ...action, id: 's 1' });
});

test('a link of the file that is taken over is written once, or goes when it is removed', async () => {
  const { doc, pages, save } = await opened(richPdf());
  const found = readForeignLinks(doc.getPage(0), index => pages[index]?.id);
  expect(found.map(({ index, link }) => [index, link.target.kind])).toEqual([
    [0, 'page'],
    [1, 'page'],
    [2, 'page'],
    [4, 'url'],
  ]);

  const [first, , , web] = found as [ReadLink, ReadLink, ReadLink, ReadLink];
  const id = pages[0]?.id as string;
  const taken = [first, web, web].reduce((list, read) => takeLink(list, id, read, read.link), pages);
  const kept = taken[0]?.newLinks.filter(link => link.id !== first.link.id) ?? [];
  const { has } = await save(setNewLinks(taken, id, kept));
  expect(has.links.filter(line => /FitH|b%2Fc/.test(line))).toEqual(['1 → </S /URI /URI u:https://a.fr/b%2Fc>']);
  expect(has.tags.join()).not.toContain('/Link');
});

test('a link of the file keeps all that is not changed: scripts after it, its place among the others and its tag', async () => {
  const chain = '/A<</S/GoTo/D[@B/FitR 1 2 3 4]/Next<</S/JavaScript/JS(x)/Next<</S/Named/N/Print>>>>>>';
  const { doc, pages, page, save } = await opened(
    handmade('A B', {
      A: '/Annots[@first @other]',
      first: link(`/Contents(Vers B)/StructParent 3/QuadPoints[0 0 9 0 0 9 9 9]${chain}`),
      other: link('/Dest[@B/Fit]'),
    }),
  );
  const id = page(0).id;
  const [read] = readForeignLinks(doc.getPage(0), index => pages[index]?.id) as [ReadLink];
  const script = { kind: 'other', type: 'JavaScript', rank: 0 } as const;
  expect(read.link.then).toEqual([script, { kind: 'command', command: 'Print' }]);
  const taken = takeLink(pages, id, read, read.link);
  const change = (changes: Partial<NewLink>) =>
    setNewLinks(taken, id, [{ ...(taken[0]?.newLinks[0] as NewLink), ...changes }]);

  const moved = await save(change({ rect: [1, 0, 10, 9] }));
  expect(moved.has.links[0]).toMatch(/FitR 1 2 3 4.*JS u:x.*Print/);
  const [first, other] = annotations((await openPdf(moved.bytes)).getPage(0));
  expect(String(first?.dict)).toMatch(/\/Contents \(Vers B\)/);
  expect(String(first?.dict)).not.toContain('QuadPoints');
  expect(String(other?.dict)).toContain('/Fit');

  const lengthened = await save(change({ then: [{ kind: 'command', command: 'GoBack' }, script] }));
  expect(lengthened.has.links[0]).toMatch(/\/Next .*GoBack.*JS u:x/);

  const aimed = await save(change({ target: { kind: 'url', url: 'https://a.fr/' }, then: [] }));
  expect(aimed.has.links).toEqual(['1 → </S /URI /URI u:https://a.fr/>', '1 → [p2 /Fit]']);
});

test('a link that was taken over goes with its word, also when its paragraph is both corrected and moved', async () => {
  const web = '<</Subtype/Link/Rect[34 146 45 166]/A<</S/URI/URI(https://a.fr)>>>>';
  const { doc, pages, page, save } = await opened(handmade('Un', { Un: '/Annots[@web]', web }));
  const { id } = page(0);
  const [read] = readForeignLinks(doc.getPage(0), () => undefined) as [ReadLink];
  const [block] = textBlocks(readPageText(doc.getPage(0))) as [TextBlock];
  const edit = makeEdit(block, undefined, { text: `Voici ${block.flowText}`, offset: [10, -20] });
  const edited = setTextEdit(pages, id, edit);
  const placed = async (pages: Pages) => {
    const [found] = annotations((await openPdf((await save(pages)).bytes)).getPage(0));
    return numbersAt(found?.dict, 'Rect');
  };
  const taken = moveWithText(takeLink(edited, id, read, read.link), id, block.bbox, edit.offset);
  expect(await placed(taken)).toEqual(await placed(edited));
});

test('links written here stay in the file until one is changed, also on a copy of its page', async () => {
  const target = { kind: 'page', pageId: '#1' } as const;
  const drawn = ['a', 'b', 'c'].map((id): NewLink => ({ id, rect: [1, 2, 30, 40], target }));
  const first = await opened(handmade('A B'));
  const written = await first.save([first.page(0, { id: '#0', newLinks: drawn }), first.page(1, { id: '#1' })]);
  const { doc, pages, page, save } = await opened(written.bytes);
  const read = readNewLinks(doc.getPage(0), index => pages[index]?.id);
  const links = read.map(({ link }) => link);
  const [a, b] = links as [NewLink, NewLink];

  const changed = setNewLinks(pages, page(0).id, [a, { ...b, target: { kind: 'url', url: 'https://b.fr/' } }], read);
  expect([changed[0]?.newLinks.length, changed[0]?.takenLinks?.length]).toEqual([1, 2]);
  const { has } = await save([page(0, { id: 'copy' }), ...changed]);
  const aims = has.links.map(line => line.replace(/ → .*(p\d|b\.fr).*/, ' $1'));
  expect(aims).toEqual(['1 p3', '1 p3', '1 p3', '2 p3', '2 b.fr']);
});

test('when a page goes, what was chained to a jump there stays, and an index follows its page', async () => {
  const file = handmade('A1 A2 A3', {
    A1: '/Annots[@chain @ring @numbered]/AA<</O<</S/GoTo/D[@A2/Fit]>>>>',
    chain: link('/A<</S/GoTo/D[@A2/Fit]/Next[<</S/GoTo/D[@A2/Fit]>><</S/Named/N/Print>>]>>'),
    ring: link('/A @again'),
    again: '<</S/GoTo/D[@A2/Fit]/Next @again>>',
    numbered: link('/Dest[2/Fit]'),
  });
  const { has } = await (await opened(file)).save([2, 0]);
  expect(has.links).toEqual(['2 → </N /Print /S /Named>', '2 → [p1 /Fit]']);
  expect(has.scripts).toEqual(['/AA <>']);
});

describe('named destinations', () => {
  const file = handmade('A1 A2', {
    catalog: '/Names<</Dests @tree>>/Dests<</Vieux#C3#A9[@A1/Fit]>>',
    tree: '<</Kids[@tree<</Names[( \\351t\\351)[@A2/Fit](a)[@A2/XYZ 0 9 null](loin)[5/Fit](rond)(rond)]>>]>>',
    A1: '/Annots[@toA @toSummer]',
    toA: link('/Dest(a)'),
    toSummer: link('/Dest( \\351t\\351)'),
  });

  test('are read from both places, past rings', async () => {
    expect(readNamedDests((await opened(file)).doc).map(({ name, pageIndex }) => `${name}:${pageIndex}`)).toEqual([
      'a:1',
      ' été:1',
      'Vieuxé:0',
    ]);
  });

  test('keep their bytes when others are edited, and a link outlives its name', async () => {
    const { doc, pages, page, save } = await opened(file);
    const carried = destinationsFromSources([{ sourceId: 's1', items: readNamedDests(doc) }], pages);
    const typed = ['Annexe (1)', ' refusé'].map(name => ({ name, pageId: page(0).id }));
    const { has } = await save(undefined, { destinations: [...carried.slice(1), ...typed] });

    expect(has.destinations).toEqual([
      '/Vieuxé → [p1 /Fit]',
      'b:20e974e9 → [p2 /Fit]',
      'u:Annexe (1) → [p1 /XYZ null null null]',
    ]);
    expect(has.links).toEqual(['1 → [p2 /XYZ 0 9 null]', '1 → b:20e974e9 = [p2 /Fit]']);
  });

  test('are sorted and named for the panel', () => {
    const list = [
      ['annexe 10', 300],
      ['Annexe 2', 700],
      ['z', null],
    ].map(([name, top]) => ({
      name: `${name}`,
      pageId: placeholderId(0),
      view: ['FitH', top as number | null],
    }));
    const order = (by: 'name' | 'place') => sortDestinations(list, by, () => 1).map(({ name }) => name);
    expect([order('name'), order('place')]).toEqual([
      ['Annexe 2', 'annexe 10', 'z'],
      ['z', 'Annexe 2', 'annexe 10'],
    ]);
    expect([uniqueDestName(' a  b', ['a b', 'a b (2)']), uniqueDestName(' ', [])]).toEqual(['a b (3)', 'Destination']);
  });
});

import { afterEach, describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { liberationSans } from '../../../test/fixtures/liberationSans';
import { photograph } from '../../../test/fixtures/photograph';
import { inkBox } from '../../../test/inkBox';
import type { AddedShape } from '../addedObjects/addedObject';
import { combineFiles } from '../build/combineFiles';
import type { DocumentExtras } from '../document/extras';
import type { PageRef } from '../document/pageRef';
import { latin1, latin1Bytes } from '../pdf/strings';
import { setFontSource } from '../systemFonts/systemFonts';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';
import type { PageRange } from './pageRange';
import { DEFAULT_WATERMARK, type WatermarkSettings } from './watermark';

afterEach(() => setFontSource(null));

const HEADER: HeaderFooterSettings = {
  ...DEFAULT_HEADER_FOOTER,
  header: { ...EMPTY_BAND, left: '{bates}' },
  footer: { ...EMPTY_BAND, center: 'Page {page} sur {pages}' },
};
const WATERMARK: WatermarkSettings = { ...DEFAULT_WATERMARK, text: 'PROJET', color: [0, 0, 0], opacity: 1, angle: 0 };
const BOX: AddedShape = {
  id: 'box',
  kind: 'shape',
  shape: 'rectangle',
  rect: [36, 48, 84, 72],
  rotation: 0,
  opacity: 1,
  width: 0.01,
  fill: [0, 0, 0],
};
const BLANK = '<<>> stream ';

const blank = (names: string, changes: Record<string, string> = {}) =>
  handmade(names, { ...Object.fromEntries(names.split(' ').map(name => [`${name}text`, BLANK])), ...changes });
const streamsIn = (everything: string) => everything.match(/\nendstream/g)?.length;
const linesOf = (pages: string[]) => pages.map(page => page.split('\n').filter(Boolean).sort());
const settingsOf = async (bytes: Uint8Array) => (await opened(bytes)).extras;

/** Pages as the editor saves them with a watermark, and a box on the first. */
async function marked(names: string, watermark: Partial<WatermarkSettings> = {}) {
  const { page, save } = await opened(handmade(names));
  const others = names
    .split(' ')
    .slice(1)
    .map((_, index) => index + 1);
  const extras = { watermark: { ...WATERMARK, text: `marque ${names[0]}`, size: 20, ...watermark } };
  return (await save([page(0, { objects: [BOX] }), ...others], extras)).bytes;
}

test('saved again and again, a document has one header and one watermark, and its objects', async () => {
  const image = { format: 'jpg', base64: Buffer.from(photograph(1)).toString('base64'), width: 3, height: 2 } as const;
  const watermark = { ...WATERMARK, behind: true, extra: [{ ...WATERMARK, kind: 'image' as const, image }] };
  const first = await opened(handmade('A1 A2'));
  let saved = await first.save([first.page(0, { objects: [BOX] }), 1], { headerFooter: HEADER, watermark });
  const [streams, look, text] = [streamsIn(saved.everything()), saved.picture(1), linesOf(saved.pages())];
  expect(text[1]).toEqual(['A2', 'PROJET', 'Page 2 sur 2', 'VEXA-000002']);

  // Untouched, then written anew.
  for (const margin of [24, 24.01]) {
    const again = await opened(saved.bytes);
    expect(again.extras).toMatchObject({ headerFooter: HEADER, watermark });
    expect(again.pages.map(({ objects }) => objects.length)).toEqual([1, 0]);
    saved = await again.save(undefined, { headerFooter: { ...HEADER, margin } });
    expect([streamsIn(saved.everything()), linesOf(saved.pages())]).toEqual([streams, text]);
  }
  expect(inkBox(saved.picture(1))).toEqual(inkBox(look));

  const last = await opened(saved.bytes);
  const bare = await last.save([last.page(0, { objects: [] }), 1], { headerFooter: null, watermark: null });
  expect(bare.everything()).not.toMatch(/OPdf|\/Subtype \/Image|\/OCG/);
  expect(bare.pages()).toEqual(['A1', 'A2']);
});

test('what stands on several ranges comes back with them, and goes on over pages that are added', async () => {
  const range = { from: 1, to: 1, more: [{ from: 3, to: 0 }] };
  const settings = { headerFooter: { ...HEADER, range }, watermark: { ...WATERMARK, range } };
  const { bytes } = await (await opened(handmade('A1 A2 A3'))).save(undefined, settings);
  const longer = await opened(bytes, handmade('B1'));
  expect(longer.extras).toMatchObject(settings);
  const { pages } = await longer.save([0, 1, 2, 3]);
  expect(linesOf(pages())).toEqual([
    ['A1', 'PROJET', 'Page 1 sur 4', 'VEXA-000001'],
    ['A2'],
    ['A3', 'PROJET', 'Page 3 sur 4', 'VEXA-000003'],
    ['B1', 'PROJET', 'Page 4 sur 4', 'VEXA-000004'],
  ]);
});

test('an unchanged document keeps its header in a font that is missing now', async () => {
  setFontSource(async () => ({ bytes: liberationSans(), subset: true }));
  const font = 'Liberation Sans' as HeaderFooterSettings['font'];
  const { bytes, fonts } = await (await opened(handmade('A1 A2'))).save(undefined, {
    headerFooter: { ...HEADER, font },
  });
  setFontSource(null);
  const { page, save } = await opened(bytes);
  expect((await save()).fonts()).toEqual(fonts());
  // Other pages may be written anew.
  expect((await save([page(0, { objects: [BOX] }), 1])).fonts().join()).toContain('LiberationSans');
  // Nor does one that leaves the document lose it.
  expect(
    (
      await save(
        [1],
        {},
        { takenFrom: { title: '', numbers: new Map([page(0), page(1)].map(({ id }, at) => [id, at + 1])) } },
      )
    ).fonts(),
  ).toHaveLength(2);
});

test('what was not read yet is read by the build; what can’t be read gets no second watermark', async () => {
  const { page, save, extras } = await opened(await marked('A1 A2'));
  const unread = [0, 1].map(index => page(index, { takenLayer: undefined, objects: [] }));
  const watermark = { ...(extras.watermark as WatermarkSettings), text: 'autre' };
  const changed = await save(unread, { watermark });
  expect(linesOf(changed.pages())).toEqual([
    ['A1', 'autre'],
    ['A2', 'autre'],
  ]);
  expect((await opened(changed.bytes)).page(0).objects).toEqual([BOX]);

  const cut = latin1Bytes(latin1(changed.bytes).replaceAll('/OPdfData', '/OPdfDat_'));
  const damaged = await opened(cut);
  expect(linesOf((await damaged.save(undefined, { watermark: { ...watermark, angle: 9 } })).pages())).toEqual([
    ['A1', 'autre'],
    ['A2', 'autre'],
  ]);
});

test.each<[string, number[], PageRange | undefined, PageRange | undefined]>([
  ['after its pages', [0, 1, 2, 3], undefined, { from: 1, to: 2 }],
  ['among its pages', [0, 2, 1], undefined, undefined],
  ['where it has no watermark', [0, 2, 1], { from: 1, to: 1 }, { from: 1, to: 1 }],
  ['before its pages', [2, 0, 1], undefined, undefined],
])(
  'pages with a watermark of their own that come %s get no second one, nor when opened again',
  async (_, pages, range, left) => {
    const { save } = await opened(await marked('A1 A2', range && { range }), await marked('B1 B2'));
    let { bytes, pages: read } = await save(pages);
    const shown = linesOf(read());
    expect(shown.map(lines => lines.filter(line => line.startsWith('marque')).length)).toEqual(
      pages.map(index => (range && index === 1 ? 0 : 1)),
    );
    expect((await settingsOf(bytes)).watermark?.range).toEqual(left);
    ({ bytes, pages: read } = await (await opened(bytes)).save(undefined, {}));
    expect(linesOf(read())).toEqual(shown);
  },
);

test('a header says nothing that is redacted in the properties', async () => {
  const info = '/Title(Courrier de Dupont)/Subject(Affaire Dupont)/Author(J. Dupont)';
  const { page, save } = await opened(handmade('Dupont', { info }));
  const footer = { ...EMPTY_BAND, left: '{title} - {subject} - {author}' };
  const { pages } = await save(
    [page(0, { redactions: [[5, 145, 290, 168]] })],
    { headerFooter: { ...DEFAULT_HEADER_FOOTER, header: EMPTY_BAND, footer } },
    { silences: text => text.match(/Dupont/g) ?? [] },
  );
  expect(linesOf(pages())).toEqual([['Courrier de ••••• - Affaire ••••• - J. •••••']]);
});

test('a page without any gets the header of the document that it comes into', async () => {
  const { save } = await opened(handmade('A1 A2'), handmade('B1'));
  const { pages } = await save([0, 2, 1], { headerFooter: HEADER });
  expect(linesOf(pages())[1]).toEqual(['B1', 'Page 2 sur 3', 'VEXA-000002']);
});

test('joined files bring no settings, and show what they have shown', async () => {
  const files = await Promise.all(['A1', 'B1'].map(async name => ({ name, bytes: await marked(name) })));
  const { bytes } = await combineFiles(files);
  expect(await settingsOf(bytes)).toMatchObject({ watermark: null });
  const { save } = await opened(bytes);
  expect(linesOf((await save()).pages())).toEqual([
    ['A1', 'marque A'],
    ['B1', 'marque B'],
  ]);
});

test('a cover before the document has none of its headers, and is not counted', async () => {
  const { page, save } = await opened(handmade('A1 A2'), handmade('Garde'));
  const numbers = new Map([page(0), page(1)].map(({ id }, at) => [id, at + 1]));
  const { pages } = await save([2, 0, 1], { headerFooter: HEADER }, { takenFrom: { title: 'Acte', numbers } });
  expect(linesOf(pages())).toEqual([
    ['Garde'],
    ['A1', 'Page 1 sur 2', 'VEXA-000001'],
    ['A2', 'Page 2 sur 2', 'VEXA-000002'],
  ]);
});

describe('pages that leave their document', () => {
  const leave = async (extras: Partial<DocumentExtras>) => {
    const first = await opened(handmade('A1 A2 A3'));
    const { page, save } = await opened((await first.save([0, first.page(1, { objects: [BOX] }), 2], extras)).bytes);
    const numbers = new Map([0, 1, 2].map(index => [page(index).id, index + 1]));
    return opened(
      (await save([1, 2], {}, { takenFrom: { title: 'Acte', numbers }, isExtract: true, title: 'Acte (extrait)' }))
        .bytes,
    );
  };

  test('go on saying their numbers there, and their objects can be edited', async () => {
    const { page, extras, save } = await leave({ headerFooter: HEADER });
    expect([extras.headerFooter, page(0).objects]).toEqual([null, [BOX]]);
    expect(linesOf((await save()).pages())).toEqual([
      ['A2', 'Page 2 sur 3', 'VEXA-000002'],
      ['A3', 'Page 3 sur 3', 'VEXA-000003'],
    ]);
  });

  test('keep a watermark that says nothing of that, and it can be taken off', async () => {
    const { extras, save } = await leave({ watermark: WATERMARK });
    expect(extras.watermark).toEqual(WATERMARK);
    expect((await save(undefined, { watermark: null })).pages()).toEqual(['A2', 'A3']);
  });
});

test('a redaction takes what lies under it of a header, also out of the settings', async () => {
  const headerFooter = { ...HEADER, header: { ...EMPTY_BAND, left: 'Dossier Dupont' } };
  const { bytes } = await (await opened(handmade('A1 A2'))).save(undefined, { headerFooter });
  const { page, save, extras } = await opened(bytes);
  const { pages, everything } = await save([page(0, { redactions: [[54, 160, 120, 180]] })]);
  expect(linesOf(pages())).toEqual([['A1', 'Dossie', 'Page 1 sur 1']]);
  expect(extras.headerFooter).toEqual(headerFooter);
  expect(everything()).not.toMatch(/Dupont|OPdfDoc|0044007500700/i);
});

test('a watermark for paper alone stays one, in its group, also where it has become content', async () => {
  const bytes = await marked('A1', { show: 'print', behind: true });
  const usage = /Filigrane \(impression seulement\).*?\/Print <\/PrintState \/ON> \/View <\/ViewState \/OFF>/;
  const again = await opened(bytes);
  const rewritten = await again.save(undefined, {
    watermark: { ...(again.extras.watermark as WatermarkSettings), angle: 9 },
  });
  const flat = await again.save(undefined, {}, { isJoined: true });
  const resaved = await (await opened(flat.bytes)).save();
  for (const { has, everything } of [rewritten, flat, resaved]) {
    expect(has.layers.join()).toMatch(usage);
    expect(everything().match(/^ +\/Event/gm)).toHaveLength(2);
  }
  expect(flat.everything()).not.toMatch(/OPdfWmOC|OPdfDoc/);
  expect((await again.save(undefined, { watermark: null })).everything()).not.toContain('impression');
});

test.each<[string, string, Partial<PageRef>, Partial<WatermarkSettings>, number[]]>([
  ['upright', '', {}, {}, [72, 149, 229, 180]],
  ['turned in its file', '/Rotate 90', {}, {}, [23, 231, 180, 262]],
  [
    'turned and cropped',
    '',
    { rotation: 90, crop: { left: 30, bottom: 10, right: 20, top: 0 } },
    {},
    [28, 210, 184, 241],
  ],
  ['upright, upside down', '', {}, { angle: 180, dx: 25.4, dy: -25.4 }, [142, 77, 299, 108]],
])('a watermark has its place on a page that is %s', async (_case, A1, changes, watermark, box) => {
  const { page, save } = await opened(blank('A1', { A1 }));
  const settings = { ...WATERMARK, size: 40, position: 'tc', ...watermark } as const;
  expect(inkBox((await save([page(0, changes)], { watermark: settings })).picture(1))).toEqual(box);
});

test('letters beyond the standard fonts are written; a damaged picture or page is told once and stops nothing', async () => {
  const file = { bytes: liberationSans(), subset: true };
  setFontSource(
    async () => null,
    async () => [file],
  );
  const damaged = { ...WATERMARK, kind: 'image' as const };
  const image = { format: 'png', base64: 'AAAA', width: 3, height: 2 } as const;
  const pdf = { name: 'a.pdf', page: 1, base64: '%%%', box: [0, 0, 9, 9] as const };
  const watermark = {
    ...WATERMARK,
    text: 'Łódź ≤ №',
    extra: [
      { ...damaged, image },
      { ...damaged, pdf },
    ],
  };
  const { pages, missingLetters, lostBinaries } = await (await opened(blank('A1 A2'))).save(undefined, { watermark });
  expect([linesOf(pages()), missingLetters.size, lostBinaries]).toEqual([[['Łódź ≤ №'], ['Łódź ≤ №']], 0, 2]);
});

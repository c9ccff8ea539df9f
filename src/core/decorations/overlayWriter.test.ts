import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link } from '../../../test/fixtures/handmade';
import { photograph } from '../../../test/fixtures/photograph';
import { inkBox } from '../../../test/inkBox';
import { layersOf } from '../../../test/layersOf';
import { protectedByQpdf } from '../../../test/pdfReaders';
import type { AddedShape } from '../addedObjects/addedObject';
import type { PageRef } from '../document/pageRef';
import { readLayerFacts } from '../document/readLayers';
import { DEFAULT_HEADER_FOOTER } from './headerFooter';
import { type Overlay, type OverlayLayer, overlaysOf } from './overlays';
import { ALL_PAGES } from './pageRange';
import { DEFAULT_WATERMARK } from './watermark';

const BLANK = '<<>> stream ';
const BAR = `${BLANK}0 180 60 20 re f`;

const laid = (bytes: Uint8Array, changes: Partial<Overlay> = {}): Overlay => ({
  name: 'papier.pdf',
  bytes,
  pageCount: 1,
  pageIndex: 0,
  pageByPage: false,
  range: ALL_PAGES,
  behind: false,
  ...changes,
});
const BOX: AddedShape = {
  id: 'box',
  kind: 'shape',
  shape: 'rectangle',
  rect: [0, 0, 9, 9],
  rotation: 0,
  opacity: 1,
  width: 0.01,
  fill: [0, 0, 0],
};
const linesOf = (page: string) => page.split('\n').filter(Boolean).sort();

const layer = (changes: Partial<OverlayLayer> = {}): Pick<Overlay, 'layer'> => ({
  layer: { name: 'Logo', offset: [0, 0], rotation: 0, opacity: 1, keepLayers: false, ...changes },
});

test.each<[string, string, string, Partial<PageRef>, number[]]>([
  ['a template', '', '', {}, [0, 180, 60, 200]],
  ['a template that is turned', '/Rotate 90', '', {}, [204, 160, 216, 200]],
  ['a template of larger units', '/UserUnit 1.5/CropBox[0 150 100 200]', '', {}, [75, 170, 165, 200]],
  ['a template on a turned page', '', '/Rotate 90', {}, [0, 287, 40, 300]],
  ['a template on a cropped page', '', '', { crop: { left: 100, bottom: 0, right: 0, top: 50 } }, [100, 137, 140, 150]],
])('%s lies upright in its place', async (_case, L1, A1, changes, box) => {
  const { page, save } = await opened(handmade('A1', { A1, A1text: BLANK }));
  const { picture } = await save([page(0, changes)], { overlay: laid(handmade('L1', { L1, L1text: BAR })) });
  expect(inkBox(picture(1))).toEqual(box);
});

test.each([
  ['leaves states open', 'q .5 0 0 .5 9 9 cm q 0 0 9 9 re W n (Q)'],
  ['restores too much', 'Q 0 0 9 9 re W n Q'],
  ['ends in a comment', '1 w % fin'],
])('neither a template nor objects mind content that %s', async (_case, content) => {
  const { page, save } = await opened(handmade('A1', { A1text: BLANK + content }));
  const bytes = handmade('L1', { L1text: BAR });
  const objects = [{ ...BOX, rect: [240, 0, 300, 20] }] as const;
  for (const behind of [false, true]) {
    const { picture } = await save([page(0, { objects })], { overlay: laid(bytes, { behind }) });
    expect(inkBox(picture(1))).toEqual([0, 0, 300, 200]);
  }
});

test('each page of a template is in the file once, and a document that was saved with it gets no second one', async () => {
  const bytes = protectedByQpdf(handmade('L1 L2', { L2: '/Annots[@web]', web: link('/A<</URI(http://a)>>') }), '', [
    '256',
  ]);
  const first = await opened(handmade('A1 A2 A3 A4'));
  const overlay = laid(bytes, { pageByPage: true, behind: true, range: { from: 2, to: 0 } });
  const objects = [{ ...BOX, rect: [0, 0, 9, 9] }] as const;
  let saved = await first.save([0, 1, 2, first.page(3, { objects })], {
    overlay,
    overlays: [laid(bytes, { pageIndex: 1, range: { from: 1, to: 2 } })],
  });
  for (const _time of [1, 2]) {
    expect(saved.pages().map(linesOf)).toEqual([
      ['A1', 'L2'],
      ['A2', 'L1', 'L2'],
      ['A3', 'L2'],
      ['A4', 'L2'],
    ]);
    expect(
      saved
        .everything()
        .match(/\(L\d\)/g)
        ?.sort(),
    ).toEqual(['(L1)', '(L2)']);
    expect(saved.everything()).not.toContain('http');
    const again = await opened(saved.bytes);
    expect(overlaysOf(again.extras)).toEqual([]);
    saved = await again.save();
  }
});

test('pages that leave their document take the letterheads that they have there', async () => {
  const { page, save } = await opened(handmade('A1 A2 A3'));
  const overlay = laid(handmade('L1 L2'), { pageByPage: true, range: { from: 2, to: 0 } });
  const numbers = new Map([0, 1, 2].map(index => [page(index).id, index + 1]));
  const { pages } = await save([0, 2], { overlay }, { takenFrom: { title: '', numbers }, isExtract: true });
  expect(pages().map(linesOf)).toEqual([['A1'], ['A3', 'L2']]);
});

test('what the editor has added before lies over a letterhead, and can still be changed', async () => {
  const first = await opened(handmade('A1', { A1text: `${BLANK}q (Q) q` }));
  const headerFooter = { ...DEFAULT_HEADER_FOOTER };
  const white = { ...BOX, fill: [1, 1, 1], rect: [0, 170, 300, 200] } as const;
  let { bytes } = await first.save([first.page(0, { objects: [white] })], { headerFooter });
  for (const behind of [false, true]) {
    const again = await opened(bytes);
    expect([again.extras.headerFooter, again.page(0).objects.length]).toEqual([headerFooter, 1]);
    const saved = await again.save(undefined, { overlay: laid(handmade('L1', { L1text: BAR }), { behind }) });
    expect(inkBox(saved.picture(1))?.[3]).toBeLessThan(40);
    expect(saved.pages()).toEqual(['Page 1 sur 1']);
    bytes = saved.bytes;
  }
  const { page, save } = await opened(bytes);
  const bare = await save([page(0, { objects: [] })], { headerFooter: null });
  expect(inkBox(bare.picture(1))).toEqual([0, 180, 60, 200]);
});

const plan = (letter: string, order: string) =>
  handmade(`${letter}1`, {
    catalog: `/OCProperties<</OCGs[@a @b]/D<</OFF[@b]/Order[${order}]>>>>`,
    [`${letter}1`]: '/Resources<</Font<</F @font>>/Properties<</A @a/B @b>>>>',
    [`${letter}1text`]: `${BLANK}BT /F 20 Tf 20 150 Td /OC/A BDC (${letter}a) Tj EMC /OC/B BDC (${letter}b) Tj EMC ET`,
    ...Object.fromEntries([...'ab'].map(name => [name, `<</Type/OCG/Name(${letter}${name})>>`])),
  });

test.each<[string, Partial<OverlayLayer>[], string, string]>([
  ['is one for all of that name', [{}, { opacity: 0.5 }], 'Aa Ab Logo', 'Aa Logo'],
  [
    'stands under its label',
    [{ group: 'Fonds' }, { name: '', group: ' Fonds ' }],
    'Aa Ab Fonds(Logo Calque importé)',
    'Aa Logo Calque importé',
  ],
  ['may be one of the document', [{ name: 'Murs', existing: true }, { name: 'Ab' }], 'Murs Ab Ab', 'Murs Ab'],
  ['has those of its file', [{ keepLayers: true }], 'Aa Ab Logo(La Lb)', 'Aa Logo La'],
])('the layer of an imported page %s', async (_case, settings, order, shown) => {
  const { doc, save } = await opened(plan('A', '@a @b'));
  const [a = ''] = readLayerFacts(doc).keys();
  const edits = settings.some(({ existing }) => existing) ? { [a]: { name: 'Murs' } } : {};
  const template = plan('L', '');
  const { bytes, pages } = await save(undefined, {
    overlays: settings.map(setting => laid(template, layer(setting))),
    layerEdits: { s1: edits },
  });
  const layers = await layersOf(bytes);
  expect([layers.order, layers.shown.join(' ')]).toEqual([order, shown]);
  expect(pages().join()).toContain('La');
  expect(pages().join()).not.toContain('Lb');
});

test('an imported layer that is hidden is neither seen nor printed, and stays in the file', async () => {
  const { save } = await opened(handmade('A1'));
  const { bytes, pages } = await save(undefined, { overlay: laid(handmade('L1'), layer({ hidden: true })) });
  expect(pages()).toEqual(['A1']);
  expect(await layersOf(bytes)).toMatchObject({ order: 'Logo', shown: [] });
});

test('what a template has for paper alone is not seen, as when it was chosen', async () => {
  const template = await opened(handmade('L1'));
  const watermark = { ...DEFAULT_WATERMARK, text: 'copie', size: 20, angle: 0, show: 'print' } as const;
  const { bytes } = await template.save(undefined, { watermark });
  const { save } = await opened(handmade('A1'));
  expect((await save(undefined, { overlay: laid(bytes) })).pages().map(linesOf)).toEqual([['A1', 'L1']]);
});

test('a document without layers gets those of a page beside that of objects', async () => {
  const { page, save } = await opened(handmade('A1'));
  const overlay = laid(plan('L', ''), layer({ keepLayers: true }));
  const { bytes } = await save([page(0, { objects: [BOX] })], { overlay });
  expect((await layersOf(bytes)).order).toBe('Logo(La Lb) Ostrel PDF — contenu ajouté');
});

test('a redaction takes what lies under it of a letterhead, on its page alone', async () => {
  const { page, save } = await opened(handmade('A1 A2'));
  const overlay = laid(handmade('Dupont', { Duponttext: `${BLANK}BT /F 20 Tf 20 50 Td (Dupont) Tj ET` }));
  const redacted = page(0, { redactions: [[10, 40, 200, 80]] });
  expect((await save([redacted, 1], { overlay })).pages().map(linesOf)).toEqual([['A1'], ['A2', 'Dupont']]);
  expect((await save([redacted], { overlay })).everything()).not.toContain('Dupont');
});

test('a letterhead leaves the tags of the document to their texts', async () => {
  const tagged = `${BLANK}/P<</MCID 0/Lang(fr)>>BDC BT /F 20 Tf 20 50 Td (MCID 0) Tj ET EMC /P/M BDC /X Do EMC`;
  const template = handmade('L1', {
    L1: '/StructParents 0/Resources<</Font<</F @font>>/Properties<</M<</MCID 1>>>>/XObject<</X @inner>>>>',
    L1text: tagged,
    inner: `<</Subtype/Form/BBox[0 0 9 9]/StructParents 1>> stream /P<</MCID 2>>BDC EMC`,
  });
  const { save } = await opened(handmade('A1', { A1text: `${BLANK}/P<</MCID 3>>BDC EMC` }));
  const everything = (await save(undefined, { overlay: laid(template) })).everything();
  expect(everything.match(/MCID \d|\/Lang\(fr\)/g)?.sort()).toEqual(['/Lang(fr)', 'MCID 0', 'MCID 3']);
  expect(everything).not.toContain('StructParents');
});

test.each([true, false])('a page that a redaction makes a picture keeps its letterhead; behind: %s', async behind => {
  // No reader can tell what this font shows.
  const { page, save } = await opened(handmade('A1', { A1text: `${BLANK}BT /Lost 20 Tf 20 20 Td (secret) Tj ET` }));
  const overlay = laid(
    handmade('L1', { L1text: `${BLANK}240 180 60 20 re f BT /F 20 Tf 20 50 Td (Dupont) Tj 0 50 Td (Mairie) Tj ET` }),
    {
      behind,
    },
  );
  const pictures = { page: async () => photograph(1), unpack: () => Promise.reject(new Error('not asked')) };
  const redacted = page(0, { redactions: [[10, 10, 200, 80]] });
  const { pages, everything, picture, pagesAsPictures } = await save([redacted], { overlay }, { pictures });
  expect([pages().map(linesOf), pagesAsPictures]).toEqual([[['Mairie']], 1]);
  expect(everything()).not.toMatch(/secret|Dupont/);
  expect(inkBox(picture(1))?.[2]).toBe(300);
});

test('a template that can’t be read is named', async () => {
  const { build } = await opened(handmade('A1'));
  await expect(build(undefined, { overlay: laid(new Uint8Array(9)) })).rejects.toThrow('« papier.pdf » est illisible.');
  const locked = laid(protectedByQpdf(handmade('A1'), 'secret', ['256']));
  await expect(build(undefined, { overlay: locked })).rejects.toThrow(
    '« papier.pdf » : Ce document est protégé par un mot de passe.',
  );
});

import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { type Picture, strayInk } from '../../../test/pdfReaders';
import type { Point } from '../geometry/geometry';
import { encodePng } from '../images/encodePng';
import { textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import type { ObjectEdit } from './objectEdit';
import { readPageObjects } from './scan';

const IMAGE = '/Subtype/Image/Width 1/Height 1';
const GREY = `<<${IMAGE}/BitsPerComponent 8/ColorSpace/DeviceGray/Note(secret)>> stream @`;
const DRAWINGS = {
  resources: '<</Font<</F @font>>/XObject<</Im @image/Stencil @stencil/Fm @form>>/ExtGState<</Masked @masked>>>>',
  image: GREY,
  stencil: `<<${IMAGE}/ImageMask true/BitsPerComponent 1>> stream \0`,
  form: '<</Subtype/Form/BBox[0 0 60 60]/Resources @resources>> stream 0 0 50 50 re f BT/F 9 Tf 5 52 Td(un)Tj ET',
  masked: '<</SMask<</S/Luminosity/G @mask>>>>',
  mask: '<</Subtype/Form/BBox[0 0 300 200]/Group<</S/Transparency/CS/DeviceGray>>>> stream 1 g 10 10 50 50 re f',
};

const edit = (id: string, changes: Partial<ObjectEdit>): ObjectEdit => ({
  id,
  offset: [0, 0],
  deleted: false,
  ...changes,
});

/** At 150 dpi, on a page 200 points high. */
const greyAt = ({ width, greys }: Picture, [x, y]: Point) =>
  greys[Math.round(((200 - y) * 150) / 72) * width + Math.round((x * 150) / 72)];

const GREEN = '0 1 0 rg 0 0 300 200 re f';
const [DARK, RED, LEAF, PALE, PAPER] = [64, 77, 150, 159, 255];
const HERE = 'q 50 0 0 50 10 10 cm/Im Do Q';

test.each<[string, string, Partial<ObjectEdit>, at10: number, at100: number]>([
  ['is moved', HERE, { offset: [90, 0] }, PAPER, DARK],
  ['leaves its frame', `q 10 10 50 50 re W n ${HERE} Q`, { offset: [90, 0] }, PAPER, DARK],
  ['is cut by its frame', `q 9 9 99 20 re W n ${HERE} Q`, { offset: [90, 0] }, PAPER, PAPER],
  ['has its mask with it', `/Masked gs ${HERE}`, { offset: [90, 0] }, PAPER, DARK],
  ['is seen through', HERE, { opacity: 0.5 }, PALE, PAPER],
  ['is sent behind', `${GREEN} ${HERE}`, { order: 'back' }, LEAF, LEAF],
  ['comes to the front', `q ${HERE} ${GREEN} Q`, { order: 'front', offset: [90, 0] }, LEAF, DARK],
  [
    'comes there from a state that stays open',
    `q 2 0 0 2 0 0 cm ${GREEN} Q q 9 0 0 9 0 0 cm q Q Q Q ${HERE} q 9 0 0 9 0 0 cm`,
    { order: 'front' },
    DARK,
    LEAF,
  ],
  ['keeps its colour', `1 0 0 rg q 50 0 0 50 10 10 cm/Stencil Do Q ${GREEN}`, { order: 'front' }, RED, LEAF],
])('a picture %s', async (_, content, changes, at10, at100) => {
  const { page, save } = await opened(handmade('A1', { ...DRAWINGS, A1text: `<<>> stream ${content}` }));
  const id = content.includes('Stencil') ? 'Stencil#0' : 'Im#0';
  const { picture, failedTextEdits } = await save([page(0, { objectEdits: [edit(id, changes)] })]);
  expect([failedTextEdits, greyAt(picture(1), [15, 45]), greyAt(picture(1), [105, 45])]).toEqual([0, at10, at100]);
});

test('text after a picture that has left its frame stands as before', async () => {
  const text = 'BT/F 9 Tf 100 70 Td 0 -20 TD 9 5(un deux)" ET';
  const A1text = `<<>> stream ${text} q 10 10 50 50 re W n ${HERE} Q BT 1 0 0 1 100 150 Tm T*(un deux)Tj ET`;
  const { page, save } = await opened(handmade('A1', { ...DRAWINGS, A1text }));
  const [before, after] = [await save(), await save([page(0, { objectEdits: [edit('Im#0', { offset: [0, 100] })] })])];
  expect(strayInk(before.picture(1), after.picture(1))).toBe(0);
});

const boxesOf = async (bytes: Uint8Array) =>
  readPageObjects((await opened(bytes)).doc.getPage(0)).map(({ bbox }) => bbox.map(Math.round).join());

test('of two drawings by one name only the one that is meant moves, also when a text in the other has changed', async () => {
  const content = '/Fm Do 1 0 0 1 70 0 cm/Fm Do 1 0 0 1 70 0 cm/Fm Do';
  const { doc, page, save } = await opened(handmade('A1', { ...DRAWINGS, A1text: `<<>> stream ${content}` }));
  const [block] = textBlocks(readPageText(doc.getPage(0)));
  const [first = ''] = block?.runs ?? [];
  const textEdits = [{ id: first, runs: [first], original: 'un', text: 'six', offset: [0, 0] as const }];
  const objectEdits = [edit('Fm#1', { offset: [0, 100] }), edit('Fm#7', { deleted: true })];
  const { bytes, failedTextEdits } = await save([page(0, { textEdits, objectEdits })]);
  expect(failedTextEdits).toBe(1);
  expect(await boxesOf(bytes)).toEqual(['0,0,50,50', '70,100,120,150', '140,0,190,50']);
});

test('an added layer that can’t be read becomes content like all else: nothing would strip it from there', async () => {
  const form = '<</Subtype/Form/BBox[0 0 300 200]/OPdfLayer true/OPdfData(?)>> stream 100 10 50 50 re f';
  const file = handmade('A1', { ...DRAWINGS, form, A1text: `<</OPdfLayer true>> stream ${HERE} /Fm Do` });
  const { page, save } = await opened(file);
  const { everything, picture } = await save([page(0, { objectEdits: [edit('Im#0', { deleted: true })] })]);
  expect(everything()).not.toContain('OPdfLayer');
  expect(greyAt(picture(1), [105, 45])).toBe(0);
});

const TAGGED = {
  ...DRAWINGS,
  catalog: `/MarkInfo<</Marked true>>/StructTreeRoot<</K<</S/Document/K[@figure<</S/P/Pg @A1/K 1>>]>>>>
    /OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>`,
  A1: '/StructParents 0/Thumb @image/AF[@kept]/Resources<</XObject<</Im @image>>/Properties<</L @layer>>>>',
  A1text: `<<>> stream /Figure<</MCID 0/ActualText(secret)>>BDC ${HERE} EMC /P<</MCID 1>>BDC 0 0 5 5 re f EMC`,
  figure: '<</S/Figure/Pg @A1/Alt(secret words)/K 0>>',
  layer: '<</Type/OCG/Name(Plan)>>',
  kept: '<</Type/Filespec/F(calcul.csv)>>',
};

test('a deleted picture is nowhere in the file, nor what was said of it', async () => {
  const { page, save } = await opened(handmade('A1 A2', TAGGED));
  const kept = await save();
  expect(kept.everything()).toContain('secret');
  // The other page lists it without drawing it.
  const { everything, has } = await save([page(0, { objectEdits: [edit('Im#0', { deleted: true })] }), 1]);
  expect(everything()).not.toContain('secret');
  expect(everything()).toContain('calcul.csv');
  expect(has.tags).toEqual(['</S /Document> ', ' </Pg p1 /S /P> 1']);
});

test('a picture that comes to the front keeps its tag and its layer', async () => {
  const A1text = `<<>> stream /OC/L BDC /Figure<</MCID 0>>BDC ${HERE} EMC EMC ${GREEN}`;
  const { page, save } = await opened(handmade('A1', { ...TAGGED, A1text }));
  const { has, picture, everything } = await save([page(0, { objectEdits: [edit('Im#0', { order: 'front' })] })]);
  expect(has.tags[1]).toBe(' </Alt u:secret words /Pg p1 /S /Figure> </MCID 1 /Pg p1 /Type /MCR>');
  expect(everything()).toMatch(/\/Figure <<\/MCID 1>> BDC/);
  expect(everything()).not.toContain('/Thumb');
  expect(greyAt(picture(1), [15, 45])).toBe(LEAF);
});

test('another picture takes its place under what covers it, and the old one leaves the file', async () => {
  const A1text = `<<>> stream 0.5 0 0 0.5 0 0 cm q 100 0 0 100 20 20 cm/Im Do Q 1 g 20 20 50 100 re f`;
  const { page, save } = await opened(handmade('A1', { ...DRAWINGS, A1text }));
  const options = { mode: 'color', level: 0, filter: 'none', interlace: false } as const;
  const black = encodePng(new Uint8ClampedArray([0, 0, 0, 255]), 1, 1, options);
  const picture = { binary: 'new', rect: [10, 10, 60, 60] as const, rotation: 90 };
  const changed = [page(0, { objectEdits: [edit('Im#0', { picture })] })];
  const { everything, picture: seen } = await save(changed, {}, { binaries: new Map([['new', black]]) });
  expect(everything()).not.toContain('secret');
  expect([greyAt(seen(1), [15, 45]), greyAt(seen(1), [45, 45])]).toEqual([PAPER, 0]);
});

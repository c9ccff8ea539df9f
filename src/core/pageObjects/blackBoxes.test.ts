import { expect, test } from 'vitest';
import { evenFont, form, pageWith, stream } from '../../../test/fixtures/textPages';
import type { PDFPage } from '../pdf/pdflib';
import { makeEdit } from '../text/edits/makeEdit';
import { textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { withBlackBoxes } from './blackBoxes';
import { editContent } from './editContent';
import { printedDrawings } from './printedDrawings';

const image = (entries: object) => stream('\0', { Subtype: 'Image', Width: 1, Height: 1, ...entries });
const resources = {
  Font: { F: evenFont() },
  XObject: {
    Photo: image({}),
    Signature: image({ SMask: image({}) }),
    Scan: form('q 600 0 0 800 0 0 cm /Photo Do Q', {
      BBox: [0, 0, 600, 800],
      Resources: { XObject: { Photo: image({}) } },
    }),
  },
};

const textsOf = (page: PDFPage) => textBlocks(withBlackBoxes(readPageText(page))).map(({ text }) => text);
const boxesOf = (page: PDFPage) => printedDrawings(page).map(({ rect }) => rect.map(Math.round));

/** Each letter is 5 points wide: of « Mme Durand signe » and « Vu par Lea », the names are gone. */
const GAPS = 'BT /F 10 Tf 100 700 Td (Mme ) Tj 50 0 Td ( signe) Tj -50 -100 Td (Vu par ) Tj ET';
const BOXES = '120 697 30 11 re 135 597 15 11 re f';

async function change(page: PDFPage, before: string, after: string) {
  const blocks = textBlocks(withBlackBoxes(readPageText(page)));
  const textEdits = blocks.flatMap(block =>
    block.flowText.includes(before) ? makeEdit(block, undefined, { text: block.flowText.replace(before, after) }) : [],
  );
  expect(await editContent(page, { textEdits, objectEdits: [] })).toMatchObject({ failed: 0 });
}

test('a black box goes with the words around it, and no other does', async () => {
  const page = pageWith(`${GAPS} ${BOXES}`, resources);
  expect(textsOf(page)).toEqual(['Mme ████ signe', 'Vu par ██']);
  await change(page, 'Mme', 'Madame');
  expect(textsOf(page)).toEqual(['Madame ████ signe', 'Vu par ██']);
  expect(boxesOf(page)).toEqual([
    [135, 697, 165, 708],
    [135, 597, 150, 608],
  ]);
  await change(page, ' ████', '');
  expect(textsOf(page)).toEqual(['Madame signe', 'Vu par ██']);
  expect(boxesOf(page)).toEqual([[135, 597, 150, 608]]);
});

/** As a redaction writes a reason on a box. */
const reasonOn = (x: number, y: number, width: number) =>
  `q 1 0 0 1 ${x} ${y} cm 0 0 ${width} 11 re W n 1 1 1 rg BT 5 4 Td /F 4 Tf (L311) Tj ET Q`;

test.each(['0 0 0', '1 1 1'])('the reason on a redacted place goes with it, and is no text: %s', async color => {
  const boxes = `q ${color} rg ${BOXES} Q ${reasonOn(120, 697, 30)} ${reasonOn(135, 597, 15)}`;
  const page = pageWith(`${GAPS} ${boxes}`, resources);
  const reasonsAt = () =>
    textBlocks(readPageText(page)).flatMap(({ text, bbox: [x] }) => (text.includes('L311') ? Math.round(x) : []));
  expect(reasonsAt()).toEqual([125, 140]);
  expect(textsOf(page)).toEqual(['Mme ████ signe', 'Vu par ██']);
  await change(page, 'Mme', 'Madame');
  expect(reasonsAt()).toEqual([140, 140]);
  expect(textsOf(page)).toEqual(['Madame ████ signe', 'Vu par ██']);
  await change(page, ' ████', '');
  expect(reasonsAt()).toEqual([140]);
});

test('so it does on a page that is turned', async () => {
  const page = pageWith(`q 0 1 -1 0 800 0 cm ${GAPS} ${BOXES} Q`, resources);
  expect(textsOf(page)).toEqual(['Mme ████ signe', 'Vu par ██']);
  await change(page, 'Mme', 'Madame');
  expect(textsOf(page)).toEqual(['Madame ████ signe', 'Vu par ██']);
});

test('so it does between the wide spaces of justified text', async () => {
  const words = 'BT /F 10 Tf 100 700 Td (Vu) Tj 18 0 Td (par) Tj 61 0 Td (et) Tj ET';
  const page = pageWith(`${words} 141 697 30 11 re f`, resources);
  expect(textsOf(page)).toEqual(['Vu par ████ et']);
});

test('so it does where the font claims to reach into the next line', async () => {
  const tall = evenFont({ FontDescriptor: { Type: 'FontDescriptor', FontName: 'Even', Ascent: 1230, Descent: -460 } });
  const lines = 'BT /F 10 Tf 11 TL 100 711 Td (Le maire et) Tj T* (Mme ) Tj 50 0 Td ( signe) Tj ET';
  const page = pageWith(`${lines} 120 697 30 11 re f`, { Font: { F: tall } });
  expect(textsOf(page).join('\n')).toContain('Mme ████ signe');
});

test('a black box that is the last line of a paragraph goes on with it; one below a short line stays', async () => {
  const lines = (last: string) =>
    `BT /F 10 Tf 12 TL 100 700 Td (Je reste joignable chaque) Tj T* (matin et vous adresse mes) Tj T* (${last}) Tj ET`;
  const box = '100 661 30 11 re f';
  const page = pageWith(`${lines('salutations respectueuses')} ${box}`, resources);
  expect(textsOf(page)).toEqual([expect.stringMatching(/respectueuses\n████$/)]);
  await change(page, 'respectueuses', 'tout a fait respectueuses');
  expect(textsOf(page)).toEqual([expect.stringMatching(/salutations tout a fait ?\nrespectueuses ████$/)]);
  expect(boxesOf(page)).toEqual([[170, 661, 200, 672]]);
  expect(textsOf(pageWith(`${lines('salutations')} ${box}`, resources))).toEqual([
    expect.stringMatching(/salutations$/),
  ]);
});

test.each([
  ['a ground', '0.9 g 0 0 600 800 re f 0 g', true],
  ['a round one', '0.9 g 9 0 m 591 0 l 600 0 600 9 600 9 c 600 791 l 600 800 591 800 591 800 c 0 800 l f 0 g', true],
  ['a line under the words', '120 698 30 0.5 re f', true],
  ['letters', 'BT /F 10 Tf 120 700 Td (Durand) Tj ET', false],
  ['unseen letters', 'BT 3 Tr /F 10 Tf 120 700 Td (Durand) Tj ET', false],
  ['a drawing', '90 690 m 200 720 l 150 680 l S', false],
  ['a picture', 'q 600 0 0 800 0 0 cm /Photo Do Q', false],
  ['a signature', 'q 60 0 0 20 110 695 cm /Signature Do Q', false],
  ['a scan in a form', '/Scan Do', false],
])('a black box over %s belongs to its line: %s', (_, under, belongs) => {
  const page = pageWith(`${under} ${GAPS} ${BOXES}`, resources);
  expect(textsOf(page).includes('Mme ████ signe')).toBe(belongs);
});

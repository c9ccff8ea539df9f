import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { DECORATIVE } from '../accessibility/tagging/figures';
import { readTagTree } from '../accessibility/tags/readTagTree';
import { walkNodes } from '../accessibility/tags/tagTree';
import type { Rect } from '../geometry/geometry';
import { openPdf } from '../pdf/openPdf';
import { listFileFigures } from './fileFigures';
import { listFigures } from './readStructure';
import { textsOfSame } from './textsOfSame';

const picture = (mcid: number, x: number) =>
  `/Figure<</MCID ${mcid}>>BDC q 40 0 0 40 ${x} 40 cm BI /W 1/H 1/BPC 8/CS/G ID x EI Q EMC `;
const figure = (mcid: number, x: number, entries = '') =>
  `<</S/Bild/Pg @A/K ${mcid}/A[<</O/Layout/BBox[${x} 40 ${x + 40} 80]>>]${entries}>>`;
const letter = handmade('A', {
  catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
  root: '<</Type/StructTreeRoot/K @whole/RoleMap<</Bild/Figure>>>>',
  whole: `<</S/Document/K[<</S/L/K[<</S/LI>>]>> ${figure(1, 100, '/Alt(Le plan)')} ${figure(0, 20)}]>>`,
  Atext: `<<>> stream ${picture(0, 20)}${picture(1, 100)}`,
});

test('pictures are described in the tags of another program, which stay', async () => {
  const { page, save } = await opened(letter);
  // The first has been emptied.
  const { bytes } = await save([page(0, { altTexts: ['', 'Le blason'] })]);
  const doc = await openPdf(bytes);
  expect(listFileFigures(doc)).toEqual([
    { page: 0, number: 0, bbox: [100, 40, 140, 80], alt: '' },
    { page: 0, number: 1, bbox: [20, 40, 60, 80], alt: 'Le blason' },
  ]);
  const roles = [...walkNodes(readTagTree(doc).kids ?? [])].map(({ role }) => role);
  expect(roles).toEqual(['Document', 'L', 'LI', 'Bild', 'Bild']);
});

test.each<[string, Rect, [number, string][]]>([
  ['a picture', [95, 35, 145, 85], [[20, 'Le blason']]],
  [
    'half of it',
    [95, 35, 120, 85],
    [
      [100, ''],
      [20, 'Le blason'],
    ],
  ],
])('what was said of %s that is redacted leaves the file, and comes to no other one', async (_, zone, expected) => {
  const { page, save } = await opened(letter);
  const { bytes } = await save([page(0, { altTexts: ['Mme Dupont', 'Le blason'], redactions: [zone] })]);
  expect(listFileFigures(await openPdf(bytes)).map(({ bbox, alt }) => [bbox[0], alt])).toEqual(expected);
});

test('new tags keep what the former ones said of a picture', async () => {
  const { doc, save } = await opened(letter);
  const anew = await openPdf((await save([0], { tagging: true })).bytes);
  expect(textsOfSame(listFileFigures(doc), listFigures(anew))).toEqual(new Map([[0, ['', 'Le plan']]]));
});

test('new tags keep what was said of cropped pictures whose former tags name the place of the whole', () => {
  const picture = (number: number, bbox: Rect, alt = '') => ({ page: 0, number, bbox, alt });
  const whole = [0, 0, 90, 90] as const;
  const before = [picture(0, whole, 'Le plan'), picture(1, whole, 'Le blason'), picture(2, whole, 'Le sceau')];
  const now = [picture(0, [10, 10, 20, 20]), picture(1, [50, 10, 60, 20]), picture(2, whole)];
  expect(textsOfSame(before, now)).toEqual(new Map([[0, ['Le plan', 'Le blason', 'Le sceau']]]));
});

test('a picture that its file marks as decoration, and names all the same, is one for new tags', async () => {
  const drawn = (x: number) => `/Artifact BMC q 40 0 0 40 ${x} 40 cm BI /W 1/H 1/BPC 8/CS/G ID ${x} EI Q EMC `;
  const first = await opened(
    handmade('A', {
      catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
      root: '<</Type/StructTreeRoot/K[<</S/Figure/Pg @A/A<</O/Layout/BBox[100 40 140 80]>>>>]>>',
      Atext: `<<>> stream ${drawn(20)}${drawn(100)}`,
    }),
  );
  const altTexts = ['Le plan'];
  const saved = await first.save([first.page(0, { altTexts })], { tagging: true });
  const figures = listFigures(await openPdf(saved.bytes));
  expect(figures).toEqual([{ page: 0, number: 0, bbox: [100, 40, 140, 80], alt: 'Le plan' }]);

  // The former tags are gone by then.
  const again = await opened(saved.bytes);
  expect(again.page(0).altTexts).toEqual(altTexts);
  const mute = await again.save([again.page(0, { altTexts: [DECORATIVE] })]);
  expect(listFigures(await openPdf(mute.bytes))).toEqual([{ ...figures[0], alt: DECORATIVE }]);
  const last = await opened(mute.bytes);
  // Packed, another date takes a byte more or less.
  expect(Math.abs((await last.save([0])).bytes.length - mute.bytes.length)).toBeLessThan(10);
});

import { expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../../../test/built';
import { dejaVuSans } from '../../../../../test/fixtures/fonts';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import type { PageRef } from '../../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../../flattening/flattenChoice';
import type { Rect } from '../../../geometry/geometry';
import { ALL_PERMISSIONS } from '../../../pdf/encryption/permissions';
import { setFontSource } from '../../../systemFonts/systemFonts';
import type { Annotation } from '../../annotation';
import { commentSummaryPdf, type SummaryPdfOptions } from './commentSummaryPdf';
import { DEFAULT_SHEETS } from './sheetChoices';

const box = (contents: string, rect: Rect = [30, 40, 80, 90]): Annotation => {
  const date = '2026-03-02T09:05:00Z';
  const common = { id: contents, author: 'Zoé', created: date, modified: date, color: [0, 0, 0], opacity: 1 } as const;
  return { ...common, kind: 'rectangle', rect, width: 1, contents };
};

/** The texts of the sheets that pages of a file get, which are given by their index. */
async function sheetsOf(
  file: Uint8Array,
  pages: Record<number, Partial<PageRef>>,
  more: Partial<SummaryPdfOptions> = {},
) {
  const { page, save } = await opened(file);
  const records = Object.entries(pages).map(([index, changes]) => page(Number(index), changes));
  const flatten = { ...DEFAULT_FLATTEN, layers: true };
  const { bytes } = await save(records, {}, { flatten, isExtract: true });
  const shown = Object.entries(pages).map(([index, { annotations = [] }]) => ({
    number: Number(index) + 1,
    annotations,
  }));
  return pdfReaders(await commentSummaryPdf(bytes, shown, { ...DEFAULT_SHEETS, title: 'plan.pdf', ...more }));
}
const inLines = (text = '') => text.split(/\s*\n\s*/);

test('pages stand beside their comments, under the numbers that they have in the document, without what is hidden', async () => {
  const file = handmade('A B C', {
    layer: '<</Type/OCG/Name(L)>>',
    resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
    Btext: '<<>> stream BT /F 20 Tf 20 150 Td (B) Tj ET /OC /L BDC BT /F 20 Tf 20 50 Td (caché) Tj ET EMC',
    catalog: '/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>',
  });
  const generated = new Date('2026-05-06T07:08');
  const { pages, everything } = await sheetsOf(file, { 1: { annotations: [box('À revoir')] }, 2: {} }, { generated });
  const [second, third] = pages().map(inLines);
  expect(second).toEqual(expect.arrayContaining(['plan.pdf — page 2 — 1 commentaire(s)', 'B', '1', 'À revoir']));
  expect(second).toContain('Résumé établi le 06/05/2026 07:08 — feuille 1 sur 2');
  expect(third).toEqual(
    expect.arrayContaining(['plan.pdf — page 3 — 0 commentaire(s)', 'C', 'Aucun commentaire sur cette page.']),
  );
  expect(everything()).not.toMatch(/cach|OCG/);
});

test.each([0, 90, 180, 270])(
  'the number of a comment lies at its upper left corner, on a page turned by %i°',
  async rotation => {
    const file = handmade('A', { A: '/CropBox[20 10 280 170]/UserUnit 2/Rotate 90', Atext: '<<>> stream ' });
    const annotations = [{ ...box('', [100, 40, 160, 120]), fill: [0, 0, 0] } as Annotation];
    const { width, greys } = (await sheetsOf(file, { 0: { annotations, rotation } })).picture(1);
    const scale = width / 841.89;
    const at = (x: number, y: number) => greys[Math.round(y * scale) * width + Math.round(x * scale)];
    // The black area, within the frame of the page.
    let [left, top] = [Infinity, Infinity];
    for (let y = 52; y < 540; y++)
      for (let x = 32; x < 438; x++) if (at(x, y) === 0) [left, top] = [Math.min(left, x), Math.min(top, y)];
    const red = 76;
    for (const [x, y] of [
      [-4, 0],
      [4, 0],
      [0, -4.5],
    ] as const)
      expect(Math.abs((at(left + x, top + y) ?? 0) - red)).toBeLessThan(9);
  },
);

test('letters of all scripts are written, and an empty summary says so, protected as it was asked', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const { pages } = await sheetsOf(handmade('A'), { 0: { annotations: [box('Προϋπολογισμός')] } });
  expect(inLines(pages()[0])).toContain('Προϋπολογισμός');

  const security = { userPassword: 'x', ownerPassword: 'y', permissions: ALL_PERMISSIONS };
  const protection = { security, passwords: [] };
  const empty = await commentSummaryPdf(undefined, [], { ...DEFAULT_SHEETS, title: 'plan.pdf', protection });
  expect(pdfReaders(empty, 'x').pages()[0]).toMatch(/^plan.pdf — aucun commentaire\s+Ce document ne contient aucun/);
});

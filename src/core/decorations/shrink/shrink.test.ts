import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, link } from '../../../../test/fixtures/handmade';
import { inkBox } from '../../../../test/inkBox';
import { pdfReaders } from '../../../../test/pdfReaders';
import { pageContentStreams } from '../../content/pageContent';
import type { Rect } from '../../geometry/geometry';
import { annotations, type PageAnnotation } from '../../pdf/annotations';
import { numbersAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from '../headerFooter';
import { DEFAULT_WATERMARK } from '../watermark';
import { shrinkForHeaderFooter } from './shrinkForHeaderFooter';
import { bandReserve, shrinkMatrix } from './shrinkLayout';

const FOOTER = { ...DEFAULT_HEADER_FOOTER };
const A4: Rect = [0, 0, 595, 842];
const HEADER = { ...FOOTER, header: { ...EMPTY_BAND, left: '{author}' }, marginTop: 10 };

test.each<[Partial<HeaderFooterSettings>, Rect, number, number[] | undefined]>([
  [FOOTER, A4, 0, [0.95653, 0, 0, 0.95653, 12.93171, 36.6]],
  [FOOTER, A4, 90, [0.93849, 0, 0, 0.93849, 0, 25.89681]],
  [FOOTER, [100, 50, 695, 892], 0, [0.95653, 0, 0, 0.95653, 17.2785, 38.7734]],
  [HEADER, A4, 0, [0.92969, 0, 0, 0.92969, 20.91686, 36.6]],
  [{ ...FOOTER, footer: { ...EMPTY_BAND, left: ' ' } }, A4, 0, undefined],
  [{ ...FOOTER, range: { from: 2, to: 0 } }, A4, 0, undefined],
  [{ ...FOOTER, marginBottom: 900 }, A4, 0, undefined],
  [{ ...FOOTER, marginBottom: 800 }, A4, 0, [0.1, 0, 0, 0.1, 267.75, 812.6]],
])('%j makes room on a page of %j turned by %i', (settings, view, rotation, expected) => {
  const matrix = shrinkMatrix(view, rotation, bandReserve(settings as HeaderFooterSettings, 1, 9));
  expect(matrix?.map(value => Math.round(value * 1e5) / 1e5 + 0)).toEqual(expected);
});

/** The file with its pages made smaller, and how many they are. */
async function shrunk(file: Uint8Array, settings: HeaderFooterSettings) {
  const doc = await openPdf(file);
  const pages = await shrinkForHeaderFooter(doc, settings);
  return { pages, bytes: await savePdf(doc) };
}

const BLANK = '<<>> stream ';
const rectOf = ({ dict }: PageAnnotation) => numbersAt(dict, 'Rect');

test('what a page hides stays hidden, also where it leaves states open or restores too much', async () => {
  for (const rest of ['q q 9 0 0 9 0 0 cm (Q)', 'Q Q 0 0 30 30 re f']) {
    const file = handmade('A1', {
      A1: '/CropBox[0 0 300 150]/Annots[@below @link]',
      A1text: `${BLANK}0 0 30 30 re 0 155 300 40 re f ${rest}`,
      below: link('/Border[0 0 0]').replace('0 0 9 9', '0 151 20 190'),
      link: link('/Border[0 0 0]/QuadPoints[0 0 30 0 0 30 30 30]/RD[2 2 2 2]').replace('0 0 9 9', '0 0 30 30'),
    });
    const { bytes, pages } = await shrunk(file, FOOTER);
    expect([pages, inkBox(pdfReaders(bytes).picture(1))]).toEqual([1, [36, 37, 60, 60]]);
    const [below, moved] = annotations((await openPdf(bytes)).getPage(0));
    expect([below, moved].map(annotation => annotation && rectOf(annotation))).toEqual([
      [0, 151, 20, 190],
      [36.6, 36.6, 59.28, 59.28],
    ]);
    expect(numbersAt(moved?.dict, 'RD')).toEqual([1.512, 1.512, 1.512, 1.512]);
  }
});

test('pages and annotations that a file has at several places become smaller once', async () => {
  const file = handmade('A1 A2 A1', {
    A1: '/Annots[@both]',
    A2: '/Annots[@both]',
    both: link('/Border[0 0 0]/L[0 0 100 100]'),
  });
  const { bytes, pages } = await shrunk(file, FOOTER);
  expect(pages).toBe(3);
  const doc = await openPdf(bytes);
  const places = doc.getPages().map(page => annotations(page).map(({ dict }) => numbersAt(dict, 'L')));
  expect(places).toEqual(Array(3).fill([[27.45, 36.6, 109.15, 118.3]]));
  expect(doc.getPages().map(page => pageContentStreams(page).length)).toEqual([3, 3, 3]);
});

test('of what the editor has added before, headers and watermarks are drawn anew, and objects become content', async () => {
  const first = await opened(handmade('A1 A2', { A1text: BLANK }));
  const box = { id: 'box', kind: 'shape', shape: 'rectangle', rect: [0, 0, 30, 30], rotation: 0, opacity: 1 } as const;
  const objects = [{ ...box, width: 0.01, fill: [0, 0, 0] }] as const;
  const boxed = await first.save([first.page(0, { objects })]);
  const smaller = await opened((await shrunk(boxed.bytes, FOOTER)).bytes);
  expect(smaller.page(0).objects).toEqual([]);
  expect(inkBox((await smaller.save()).picture(1))).toEqual([27, 37, 52, 61]);

  const watermark = { ...DEFAULT_WATERMARK, text: 'PROJET', size: 20, angle: 0 };
  for (const page of [1, first.page(1, { objects })]) {
    const marked = await first.save([page], { headerFooter: HEADER, watermark });
    const again = await opened((await shrunk(marked.bytes, FOOTER)).bytes);
    const { pages, picture } = await again.save(undefined, { headerFooter: FOOTER });
    expect(pages()[0]?.split('\n').filter(Boolean)).toEqual(['A2', 'PROJET', 'Page 1 sur 1']);
    if (page !== 1) expect(inkBox(picture(1))?.[0]).toBe(27);
  }
});

import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders } from '../../../../test/pdfReaders';
import { IDENTITY } from '../../geometry/geometry';
import { setFontSource } from '../../systemFonts/systemFonts';
import type { CompareOutcome } from '../difference';
import { DEFAULT_VISUAL } from '../visual/precision';
import { differencedReport } from './differencedReport';
import { drawMark } from './drawMark';
import { type PlaceCompared, visualReport } from './visualReport';
import { writeReport } from './writeReport';

const picture = { jpeg: photograph(1), width: 400, height: 600, matrix: IDENTITY };

test('the summary goes on until it has named each page that differs, and unchanged ones in one line', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const places: PlaceCompared[] = Array.from({ length: 60 }, () => ({
    status: 'different',
    zones: [[0, 0, 10, 10]],
    share: 0.001,
    reference: picture,
    document: picture,
  }));
  places.push(...Array.from({ length: 900 }, (): PlaceCompared => ({ status: 'identical' })));
  places.push({ status: 'added', document: picture });
  const names = { document: `Προϋπολογισμός ${'très '.repeat(60)}long.pdf`, reference: 'b.pdf' };
  const pageCount = { document: 961, reference: 960 };
  const { pages, qpdf } = pdfReaders(
    await writeReport(visualReport({ names, pageCount, places, options: DEFAULT_VISUAL })),
  );
  const texts = pages();
  const lines = texts.slice(0, 2).join('\n');
  expect(lines).toContain('Προϋπολογισμός');
  expect(lines).toContain('Page 60 : 1 zone(s) différente(s) (1 % de la page)');
  expect(lines).toMatch(/Pages 61 à 960 : identiques\s+Page 961 : ajoutée/);
  expect(texts).toHaveLength(2 + 61);
  // A long name leaves room for what follows it.
  expect(texts[2]).toMatch(/Document : Προϋπολογισμός.*… — page 1\s/);
  expect(texts.at(-1)).toContain('(pas de page)');
  expect(qpdf('--json', '--json-key=qpdf').match(/"\/Subtype": "\/Link"/g)).toHaveLength(61);
});

test('differences are marked by their kinds, each in the versions that have it', () => {
  const place = (page: number) => [{ page, rects: [[1, 2, 3, 4]] as const }];
  const said = { before: '', after: '' };
  const outcome: CompareOutcome = {
    differences: [
      { kind: 'added', older: [{ page: 0, rects: [[0, 0, 1, 9]], insertion: true }], newer: place(0), ...said },
      { kind: 'removed', older: place(0), newer: [], ...said },
      // It goes on over the next page.
      { kind: 'changed', older: place(0), newer: [...place(0), ...place(1)], ...said },
    ],
    pairs: [
      { older: 0, newer: 0, status: 'different', differences: [0, 1, 2] },
      { older: null, newer: 1, status: 'added', differences: [2] },
      { older: 1, newer: 2, status: 'identical', differences: [] },
      { older: 2, newer: 3, status: 'identical', differences: [] },
    ],
    words: { added: 1, removed: 1, formatted: 0, identical: 7 },
    pageCount: { older: 3, newer: 4 },
    options: {},
  };
  const pictures = [{ older: picture, newer: picture }, { newer: picture }];
  const names = { older: 'a.pdf', newer: 'b.pdf' };
  const { sheets, lines } = differencedReport({ outcome, names, pictures }, 'b.pdf');
  expect(sheets.map(({ panes }) => panes.map(({ marks }) => marks.map(({ style }) => style).join(' ')))).toEqual([
    ['strike box', 'underline box'],
    ['', 'box'],
  ]);
  expect(lines.at(-1)?.text).toBe('Anciennes pages 2 à 3, nouvelles pages 3 à 4 : identiques');
});

// The feet point right in the picture of a page that was turned anticlockwise, left in that of one turned clockwise.
test.each<[feet: [number, number] | undefined, underlined: string, struck: string]>([
  [undefined, '10 19.6 m 50 19.6 l', '10 25 m 50 25 l'],
  [[0, -1], '10 30.4 m 50 30.4 l', '10 25 m 50 25 l'],
  [[1, 0], '50.4 20 m 50.4 30 l', '30 20 m 30 30 l'],
  [[-1, 0], '9.6 20 m 9.6 30 l', '30 20 m 30 30 l'],
])('with feet %j, a line follows its text', (feet, underlined, struck) => {
  const draw = (style: 'underline' | 'strike') =>
    drawMark({ style, color: [0, 0, 0], ...(feet && { feet }) }, [10, 20, 50, 30]);
  expect(draw('underline')).toContain(underlined);
  expect(draw('strike')).toContain(struck);
});

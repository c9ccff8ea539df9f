/*
 * Draws pages whose words and places are known, has the recognition engine read them in the
 * viewer, and compares what comes back with what was drawn. The same constants feed the drawing
 * and the expectation, so a changed line stays consistent, but a changed coordinate must be
 * followed into the expected rectangles. The tests cover single words with their places, then the
 * confidence of difficult words, then whole paragraphs with font, colour and lines.
 */
import { expect, test } from 'vitest';
import type { PageRef } from '../../src/core/document/pageRef';
import type { RecognitionOptions } from '../../src/renderer/pdf/ocr/recognize';
import type { DocumentSource } from '../../src/renderer/pdf/opening/source';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

const LINES = [
  'La commune de Saint-Martin vous adresse sa facture annuelle.',
  'Le montant est à régler avant la fin du mois, par virement',
  'ou par chèque. Les services de la mairie répondent à vos',
  'questions du lundi au vendredi, de neuf heures à midi.',
];
/**
 * Read in pairs: an even index goes to the left column of the table, an odd one to the right.
 */
const PRICES = ['Cantine', '12,50', 'Garderie', '108,75', 'Piscine', '3,20'];
/**
 * Writes what isn't printable ASCII as an octal escape of a PDF string: é, 0xE9, becomes \351. The
 * curly apostrophe needs its own case, as its Unicode number is far beyond one byte while WinAnsi
 * has it at 0x92, hence \222. Parentheses and backslashes are not escaped, so the texts must have
 * none.
 */
const OCTAL = (text: string) =>
  text.replace(/[^ -~]/g, letter => `\\${(letter === '’' ? 0x92 : letter.charCodeAt(0)).toString(8)}`);

/** A letter with a ruled table: small words, close to its lines. */
const letter = [
  ...LINES.map((line, row) => `BT /F 12 Tf 70 ${700 - 20 * row} Td (${OCTAL(line)}) Tj ET`),
  '.6 w 70 500 240 90 re S 70 530 m 310 530 l 70 560 m 310 560 l 190 500 m 190 590 l S',
  ...PRICES.map((text, at) => `BT /F 9 Tf ${76 + 120 * (at % 2)} ${571 - 30 * Math.floor(at / 2)} Td (${text}) Tj ET`),
].join('\n');

/**
 * The matrix turns what follows counter-clockwise about the lower left corner of the page, so
 * words far from that corner also change place.
 */
const askew = (degrees: number) => {
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  return `${cos} ${sin} ${-sin} ${cos} 0 0 cm`;
};

/**
 * An A4 page, in points.
 */
const BOX = '/MediaBox[0 0 595 842]';
/** The grain of paper, in which the engine would see letters. */
const GRAIN = Array.from({ length: 150 * 212 }, (_, at) => 236 + ((((at * 7919) % 1009) * 13) % 17));
/**
 * The shades run from 236 to 252, ec to fc in hexadecimal, so each gives the two digits that the
 * ASCIIHex filter expects for a byte.
 */
const grain = GRAIN.map(shade => shade.toString(16)).join('');

/**
 * The names give the page order, from 0 to 3. Reversed has the same content as Upright and differs
 * by its /Rotate; Askew has its content turned instead. Blank shows the grain, stretched over the
 * whole page.
 */
const scans = handmade('Upright Reversed Askew Blank', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  Upright: BOX,
  Reversed: `${BOX}/Rotate 180`,
  Askew: BOX,
  Blank: BOX,
  Blanktext: `<<>> stream q 595 0 0 842 0 0 cm BI /W 150 /H 212 /BPC 8 /CS /G /F /AHx ID ${grain}> EI Q`,
  Uprighttext: `<<>> stream ${letter}`,
  Reversedtext: `<<>> stream ${letter}`,
  Askewtext: `<<>> stream ${askew(3)} ${letter}`,
});

test('the words of a page are read where they lie, also upside down, askew, and in a table', async () => {
  const { page } = await open(scans);
  // The function given to evaluate runs in the viewer, so it can't see the constants of this file:
  // the page index and options travel as arguments.
  const read = (pageIndex: number, options: RecognitionOptions = {}) =>
    page.evaluate(
      async ([pageIndex, options]) => {
        const { recognizePageDetailed } = await window.probe.recognition();
        const [{ pdf, editable }] = window.probe.app.doc.sources() as [never];
        return recognizePageDetailed({ pdf, pageIndex, objects: editable }, 'fra', 0, options);
      },
      [pageIndex, options] as const,
    );
  const upright = await read(0);
  const text = upright.words.map(({ text }) => text).join(' ');
  expect(text).toBe([...LINES, ...PRICES].join(' '));
  // The price has index 3, so it is drawn at x 76+120=196 and baseline 571-30=541. With a
  // precision of -0.5, closeTo accepts about 1.6 points of difference on each side.
  const priceIn = ({ words }: typeof upright) => words.find(({ text }) => text === '108,75')?.rect;
  const itsPlace = [197, 540, 223, 547].map(side => expect.closeTo(side, -0.5));
  expect(priceIn(upright)).toEqual(itsPlace);

  const reversed = await read(1, { autoOrient: true });
  expect(reversed).toMatchObject({ orientation: 180, skew: 0 });
  const askew = await read(2, { deskew: true, autoOrient: true });
  // Precision 0 accepts a skew within half a degree of the 3 that were drawn.
  expect(askew).toMatchObject({ orientation: 0, skew: expect.closeTo(3, 0) });
  for (const { words } of [reversed, askew]) expect(words.map(({ text }) => text).join(' ')).toBe(text);
  // The place is told in the coordinates of the page's content, which /Rotate doesn't touch, so it
  // equals the upright one. The askew page is not asked, because its matrix has moved the price.
  expect(priceIn(reversed)).toEqual(itsPlace);

  // With both corrections on, the grain must still not be taken for words.
  expect((await read(3, { deskew: true, autoOrient: true })).words).toEqual([]);

  // Its picture, which is read without the rendering engine.
  await page.evaluate(async () => {
    const { straightenedPagePdf } = await window.probe.recognition();
    const { doc } = window.probe.app;
    const [{ pdf }] = doc.sources() as [never];
    await doc.open([{ name: 'scan.pdf', bytes: await straightenedPagePdf({ pdf, pageIndex: 0 }, 0, 0, true) }]);
  });
  const scan = await read(0, { deskew: true });
  expect(scan.words.map(({ text }) => text).join(' ')).toBe(text);
  // The same rectangle again: the picture has to keep the page's size in points, or the price
  // would lie elsewhere.
  expect(priceIn(scan)).toEqual(itsPlace);
});

test.each([
  [
    'words with an apostrophe',
    [
      'L’expression d’utilité publique n’engage en rien l’État.',
      'D’après les services de l’urbanisme, l’enquête s’est déroulée',
      'sans qu’aucune observation n’ait été formulée aujourd’hui.',
    ],
  ],
  ['amounts with a space', ['Total HT|1 010,77', 'TVA|5 611,65']],
])('the engine knows %s as well as any other', async (_, lines) => {
  // A bar parts a line into columns 280 points apart: "Total HT" is drawn at x 70 and "1 010,77"
  // at 350.
  const shown = lines.flatMap((line, row) =>
    line
      .split('|')
      .map((part, column) => `BT /F 11 Tf ${70 + 280 * column} ${700 - 20 * row} Td (${OCTAL(part)}) Tj ET`),
  );
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>';
  const { page } = await open(handmade('A', { font, A: BOX, Atext: `<<>> stream ${shown.join(' ')}` }));
  const words = await page.evaluate(async () => {
    const { recognizePageDetailed } = await window.probe.recognition();
    const [{ pdf, editable }] = window.probe.app.doc.sources() as [never];
    return (await recognizePageDetailed({ pdf, pageIndex: 0, objects: editable }, 'fra')).words;
  });
  // A straight apostrophe counts as the curly one. Replacing the first in a word is enough, since
  // no word here has two.
  const read = words.map(({ text }) => text.replace("'", '’')).join(' ');
  // Joining with spaces makes it indifferent whether the engine gives "1 010,77" as one word or as
  // two.
  expect(read).toBe(lines.join(' ').replaceAll('|', ' '));
  // A word without a confidence counts as 0 and fails. Comparing the list with an empty one shows
  // the weak words when the test breaks.
  expect(words.filter(({ confidence = 0 }) => confidence < 80)).toEqual([]);
});

test('a scan is read as paragraphs that another text can take the place of, also on a turned page', async () => {
  // Baselines at 700, 685, 670 and 655; the heading at 740 stands far enough above them to be a
  // block of its own.
  const paragraph = LINES.map((line, row) => `BT /F 12 Tf 70 ${700 - 15 * row} Td (${OCTAL(line)}) Tj ET`).join(' ');
  const heading = 'BT /B 18 Tf 70 740 Td (Facture annuelle) Tj ET';
  const { page } = await open(
    handmade('Upright Lying', {
      resources: '<</Font<</F @font/B @bold>>>>',
      font: '<</Type/Font/Subtype/Type1/BaseFont/Times-Roman/Encoding/WinAnsiEncoding>>',
      bold: '<</Type/Font/Subtype/Type1/BaseFont/Times-Bold>>',
      Upright: BOX,
      Uprighttext: `<<>> stream .9 1 .9 rg 0 0 595 842 re f .6 0 0 rg ${heading} 0 0 .5 rg ${paragraph}`,
      // Its lines rise: the editor turns it the rest of the way.
      Lying: '/MediaBox[0 0 842 595]/Rotate 180',
      Lyingtext: `<<>> stream 0 1 -1 0 842 0 cm ${heading} ${paragraph}`,
    }),
  );
  const read = (index: number, rotation: number) =>
    page.evaluate(
      async ([index, rotation]) => {
        const { readScannedPage } = await window.probe.recognition();
        const { app, slices } = window.probe;
        // The rotation given replaces the one in the viewer's state, as if the user had turned the
        // page.
        const page = app.get(slices.documentState).pages[index] as PageRef;
        const [source] = app.doc.sources() as [DocumentSource];
        return readScannedPage({ ...page, rotation }, source, 'fra');
      },
      [index, rotation] as const,
    );
  // Precision -0.3 allows about one point, for sizes and places; 0.9 allows about 0.06, for colour
  // parts that go from 0 to 1.
  const about = (value: number) => expect.closeTo(value, -0.3);
  const near = (...values: number[]) => values.map(value => expect.closeTo(value, 0.9));

  const [title, text, ...others] = await read(0, 0);
  expect(others).toEqual([]);
  expect(title).toMatchObject({
    block: { key: 'scan:0:0:0', text: 'Facture annuelle', angle: 0 },
    scan: { family: 'Times New Roman', bold: true, size: about(18), color: near(0.6, 0, 0), paper: near(0.9, 1, 0.9) },
  });
  // The four lines make one block and keep their breaks, so that a replacement text can be laid
  // out on the same lines.
  expect(text).toMatchObject({
    block: { key: 'scan:0:0:1', text: LINES.join('\n'), family: 'times', mixed: false },
    scan: { bold: false, italic: false, size: about(12), lineSpacing: about(15), color: near(0, 0, 0.5) },
  });
  expect(text?.scan.lines.map(({ x, y }) => [x, y])).toEqual(LINES.map((_, row) => [about(70), about(700 - 15 * row)]));

  // The 180 degrees of the file and these 270 come to a full turn and a quarter, which sets rising
  // lines upright.
  const [, lying] = await read(1, 270);
  expect(lying).toMatchObject({
    block: { text: LINES.join('\n'), angle: 90 },
    scan: { direction: [0, 1], size: about(12) },
  });
  // The matrix of this page sends a point x y to 842-y x. A line drawn at 70 700 thus starts at
  // 142 70, and each next one 15 further right.
  expect(lying?.scan.lines.map(({ x, y }) => [x, y])).toEqual(
    LINES.map((_, row) => [about(142 + 15 * row), about(70)]),
  );
});

import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { textWidth } from '../../addedObjects/textRuns';
import { openPdf } from '../../pdf/openPdf';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { continuedObject, type LeavingText } from './continuation';
import { writeContinued } from './writeContinued';

const STYLE = { ...DEFAULT_TEXT_STYLE, size: 10, align: 'justify' as const };
const [LEFT, TOP, SPACING] = [20, 160, 18];
const COME = ['Le preneur déclare avoir reçu', 'lecture de toutes les autres'];
const REST = ['clauses du présent acte, dont', 'il a une copie.'];
const WIDTH = Math.max(...[...COME, ...REST].map(line => textWidth(line, STYLE))) + 4;

/** As it leaves its page: all lines but the last one are full. */
function leaving(): LeavingText {
  const text = [...COME, ...REST].join(' ');
  const lines = COME.map((line, at) => {
    const [start, baseline] = [text.indexOf(line), 200 - TOP + at * SPACING];
    return {
      ...{ start, end: start + line.length, left: LEFT, width: WIDTH },
      ...{ top: baseline - 9, baseline, bottom: baseline + 2 },
    };
  });
  return { text, style: STYLE, spans: [], width: WIDTH, lines };
}

test('text from the page before is one paragraph with its rest, set as it was, above what hides the page', async () => {
  const [full = '', last] = REST.map(line => line.replaceAll('é', '\\351'));
  const spread = (WIDTH - textWidth(REST[0] ?? '', STYLE)) / (full.split(' ').length - 1);
  const pdf = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    resources: '<</Font<</F @font>>>>',
    Atext: `<<>> stream 1 g 0 0 200 200 re f 0 g BT /F 8 Tf 150 185 Td (Acte) Tj ET BT /F 8 Tf 90 10 Td (Page 2) Tj ET
      q 2 0 0 2 0 0 cm BT /F 5 Tf ${spread / 2} Tw ${LEFT / 2} ${(TOP - 2 * SPACING) / 2} Td (${full}) Tj
      0 Tw 0 ${-SPACING / 2} Td (${last}) Tj ET Q`,
  });
  const doc = await openPdf(pdf);
  const of = leaving();
  const geom = { view: [0, 0, 200, 200] as const, rotation: 0 };
  const come = continuedObject({ page: 0, down: 0, aside: 0, lines: of.lines, of }, geom, 'p1-0');
  const page = doc.getPage(0);
  await writeContinued(page, readPageText(page), [come], { out: doc, fontsFor: await createFontsFor(doc) });
  const written = await openPdf(await doc.save());
  const blocks = textBlocks(readPageText(written.getPage(0)));
  expect(blocks.map(({ flowText }) => flowText)).toEqual(['Acte', 'Page 2', [...COME, ...REST].join(' ')]);
  expect(blocks[2]).toMatchObject({ align: 'justify', lineSpacing: expect.closeTo(SPACING, 1) });
});

test('a justified line has its space after the raised number of a footnote', async () => {
  const { text, lines, ...of } = leaving();
  const [width, end] = [WIDTH + 20, text.indexOf(' déclare')];
  const noted = { ...of, text, width, spans: [{ start: end - 1, end, style: { script: 'super' as const } }] };
  const wide = lines.map(line => ({ ...line, width }));
  const geom = { view: [0, 0, 200, 200] as const, rotation: 0 };
  const place = { page: 0, down: 0, aside: 0, lines: wide, of: { ...noted, lines: wide } };
  const doc = await openPdf(handmade('A'));
  const page = doc.getPage(0);
  const tools = { out: doc, fontsFor: await createFontsFor(doc) };
  await writeContinued(page, readPageText(page), [continuedObject(place, geom, 'p1-0')], tools);
  const { runs } = readPageText((await openPdf(await doc.save())).getPage(0));
  expect(runs.flatMap(({ cells }) => cells.map(({ text }) => text)).join('')).toContain('preneur déclare');
});

test('where it is redacted, nothing of it is left, and the page stays text', async () => {
  const rect = [20, 100, 190, 135] as const;
  const come = { kind: 'text', id: 'p1-0', text: 'Venu avant.', rect, rotation: 0, style: DEFAULT_TEXT_STYLE } as const;
  const { page, save } = await opened(handmade('A'));
  const [seen, gone] = [
    await save([page(0, { objects: [come] })]),
    await save([page(0, { objects: [come], redactions: [rect] })]),
  ];
  expect([seen, gone].map(saved => saved.pages().join().includes('Venu avant.'))).toEqual([true, false]);
  expect([gone.everything().includes('Venu'), gone.pagesAsPictures]).toEqual([false, 0]);
});

import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../../core/pdf/openPdf';
import { describeLoadError } from '../opening/describeLoadError';
import { loadPdf } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { needsRecognition, textBoxes, textPieces, textUnder } from './pageText';

async function load(objects: Record<string, string>) {
  const { pdf, destroy } = await loadPdf(handmade('A', objects));
  onTestFinished(destroy);
  return pdf;
}

test('what is no PDF is said to be none', async () => {
  expect(await loadPdf(new TextEncoder().encode('Bonjour')).catch(describeLoadError)).toBe(
    "ce fichier n'est pas un PDF valide",
  );
});

test('where the text of a page lies, and what it says there', async () => {
  const pdf = await load({
    font: '<</Type/Font/Subtype/Type1/BaseFont/Courier>>',
    Atext: '<<>> stream BT /F 10 Tf 20 100 Td (abcdef) Tj 0 1 -1 0 200 20 Tm (turned) Tj ET',
  });
  expect(await textBoxes(pdf, 0)).toEqual([[20, 97.8, 56, 108.5].map(value => expect.closeTo(value))]);
  expect(await textUnder(pdf, 0, [[26, 0, 300, 200]])).toBe('bcdef');

  const [, turned] = await textPieces(pdf, 0);
  expect(turned).toEqual({ rotation: 90, rect: [191.5, 20, 202.2, 56].map(value => expect.closeTo(value)) });
  expect(await textUnder(pdf, 0, [[190, 26, 210, 100]], 90)).toBe('urned');
});

/** A picture that covers the page. */
const SHEET = 'q 200 0 0 200 0 0 cm /Scan Do Q';

test.each([
  ['a few words', false, 'BT /F 9 Tf (Hello World) Tj ET'],
  ['nothing', false, ''],
  ['a line', false, '0 0 9 9 re f'],
  ['a scan', true, '/Scan Do'],
  ['a scan in a form', true, '/Form Do'],
  ['a scan with a stamp', true, '/Scan Do BT /F 9 Tf (re\\347u le 12/03) Tj ET'],
  ['a scan under a long header', true, `${SHEET} BT /F 9 Tf 5 190 Td (Ville de Nulle-Part, VEXA-000093) Tj ET`],
  ['a scan with text in its midst', false, `${SHEET} BT /F 9 Tf 5 90 Td (Ville de Nulle-Part, VEXA-000093) Tj ET`],
  ['a scan with its text recognised', false, '/Scan Do BT 3 Tr /F 9 Tf (Facture de la mairie du 12 mars) Tj ET'],
  ['text without a meaning', true, 'BT /G 9 Tf (ABCD) Tj ET'],
])('a page with %s needs recognition: %s', async (_, expected, content) => {
  const bytes = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    garbled: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @capitals>>',
    capitals: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfrange <41> <5a> <e000> endbfrange',
    resources: '<</Font<</F @font/G @garbled>>/XObject<</Scan @scan/Form @form>>>>',
    Atext: `<<>> stream ${content}`,
    scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
    form: '<</Subtype/Form/BBox[0 0 9 9]/Resources<</XObject<</Scan @scan>>>>>> stream /Scan Do',
  });
  const { pdf, destroy } = await loadPdf(bytes);
  onTestFinished(destroy);
  expect(await needsRecognition({ pdf, editable: openPdf(bytes) } as DocumentSource, 0)).toBe(expected);
});

import { expect, test } from 'vitest';
import { handmade, link, outline, widget } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { g4Encode } from '../images/fax/encodeFax';
import type { MrcPage } from './mrcPage';
import { openForMrc } from './mrcWriter';

const SENTENCE = 'Le conseil municipal a approuve la convention avec le syndicat des eaux.';
/** White: what can be seen comes from the layers. */
const PICTURE = `<</Type/XObject/Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream \xff\xff${'\0'.repeat(900)}`;

const document = handmade('Scan Texte', {
  Scan: '/Rotate 90/Annots[@field @link]',
  Scantext: '<<>> stream q 300 0 0 200 0 0 cm /I Do Q BT 3 Tr /F 20 Tf 20 150 Td (Facture du 3 mai) Tj ET',
  Textetext: `<<>> stream BT /F 8 Tf 5 150 Td (${SENTENCE}) Tj ET`,
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  image: PICTURE,
  link: link('/Dest[@Texte/Fit]'),
  field: widget('/FT/Tx/T(montant)/V(12)/DA(/F 9 Tf)'),
  catalog: '/Outlines @outlines/AcroForm<</Fields[@field]>>',
  info: '/Title(Dossier 12)',
  ...outline(['/Title(Annexe)/Dest[@Texte/Fit]']),
});

/** Ink in the lower left quarter, in fax data or without. */
function layers(isFax: boolean): MrcPage {
  const rows = Uint8Array.from({ length: 4 * 20 }, (_, at) => (at >= 40 && at % 4 < 2 ? 255 : 0));
  const data = isFax ? g4Encode(rows, 30) : rows;
  return { width: 30, height: 20, background: [1, 1, 0.5], inks: [{ color: [0, 0, 0], data, isFax }] };
}

test.each([true, false])(
  'a page becomes its layers, and all else of the document stays (fax data: %s)',
  async isFax => {
    const copy = await openForMrc(document, true);
    expect(copy.wanted).toEqual([true, false]);
    await copy.write(0, layers(isFax));
    const { bytes, kept, compact } = await copy.finish();
    expect([kept, compact]).toEqual([1, 0]);

    const [before, after] = [pdfReaders(document), pdfReaders(bytes)];
    expect(after.pages()).toEqual(before.pages());
    expect(after.words().map(({ x1 }) => x1)).toEqual(before.words().map(({ x1 }) => expect.closeTo(x1, -0.3)));
    expect(after.carries()).toEqual(before.carries());
    expect(after.everything()).not.toContain('/I Do');

    // The page is turned to the right: its lower left quarter is seen at the upper left.
    const { width, greys } = after.picture(1);
    const height = greys.length / width;
    const seen = [0.25, 0.75].flatMap(y =>
      [0.25, 0.75].map(x => greys[Math.floor(y * height) * width + Math.floor(x * width)]),
    );
    expect(seen.map(grey => (grey === 0 ? 'ink' : 'paper'))).toEqual(['ink', 'paper', 'paper', 'paper']);
  },
);

test('a page that would not become smaller stays as it is, unless all are to change', async () => {
  const large = { ...layers(false), background: new Uint8Array(5000) };
  const analyzed = await openForMrc(document, true);
  await analyzed.write(0, large);
  const { bytes, compact } = await analyzed.finish();
  expect(compact).toBe(1);
  expect(pdfReaders(bytes).everything()).toContain('/I Do');
  expect((await openForMrc(document, false)).wanted).toEqual([true, true]);
});

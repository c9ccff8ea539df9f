/*
 * Exports a two-page PDF form to Word in the page of the viewer, then checks the package that
 * comes back. The bytes are unzipped here, but word/document.xml goes to the page a second time,
 * because DOMParser belongs to the browser and not to Node. There it is boiled down to page sizes,
 * text frames, images and form controls, with lengths in points counted from the top left corner,
 * so that they can be compared with the coordinates written in the PDF.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

const IMAGE = '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream @';
/**
 * Each widget points back to the page Form, whose /Annots lists it in turn. The entries passed in
 * bring the type, name, value and place.
 */
const field = (entries: string) => `<</Type/Annot/Subtype/Widget/P @Form${entries}>>`;

/** The second page is stored lying, and shown upright. A line is drawn on it. */
const FORM = handmade('Form Lying', {
  catalog: '/AcroForm<</Fields[@name @agreed @country]/DA(/F 9 Tf)>>',
  resources: '<</Font<</F @font>>/XObject<</Im @image>>>>',
  image: IMAGE,
  Form: '/Annots[@name @agreed @country]',
  name: field('/FT/Tx/T(nom)/V(Durand & "fils")/Rect[100 145 200 165]'),
  agreed: field('/FT/Btn/T(accord)/V/Oui/AS/Oui/Rect[100 120 110 130]/AP<</N<</Oui @look>>>>'),
  country: field('/FT/Ch/Ff 131072/T(pays)/V(FR)/Opt[[(FR)(France)][(DE)(Allemagne)]]/Rect[100 90 200 110]'),
  look: '<</Subtype/Form/BBox[0 0 10 10]>> stream 0 0 10 10 re f',
  Formtext: '<<>> stream BT /F 12 Tf 20 150 Td (Nom :) Tj 0 -25 Td (Accord) Tj ET q 50 0 0 40 20 20 cm /Im Do Q',
  Lying: '/Rotate 90',
  Lyingtext: '<<>> stream q 0 1 -1 0 300 0 cm BT /F 20 Tf 20 250 Td (Debout) Tj ET 20 100 150 2 re f Q',
});

test('a Word form has each text and image at its place, fields with their answers, and pages upright', async () => {
  const { page } = await open(FORM);
  const made = await page.evaluate(async pdf => {
    const { exportWordForm } = await window.probe.exporting();
    // The bytes leave the page as a plain array of numbers, from which Uint8Array.from rebuilds
    // them for unzipping. The title ends in a control character, which XML 1.0 does not allow, so
    // the last check expects it gone.
    return [...(await exportWordForm(pdf, { title: 'Essai\u0001', fields: true, dpi: 96 })).bytes];
  }, new Uint8Array(FORM));
  const files = unzipSync(Uint8Array.from(made));
  const read = (name: string) => strFromU8(files[name] as Uint8Array);
  const text = read('word/document.xml');
  const { frames, sizes, controls, images } = await page.evaluate(text => {
    const parsed = new DOMParser().parseFromString(text, 'text/xml');
    const all = (parent: Document | Element, name: string) => [...parent.getElementsByTagName(name)];
    // The value sits in an attribute with the prefix of its element: w:alias is read from w:val,
    // w14:checked from w14:val. A name that is absent adds nothing, so only the checkbox has a
    // second value here.
    const valuesOf = (parent: Element, ...names: string[]) =>
      names.flatMap(name => all(parent, name).map(element => element.getAttribute(name.replace(/:.*/, ':val'))));
    // Offsets are in EMU, 12,700 to a point: 254,000 gives 20. The horizontal one comes first.
    const place = (anchor: Element) =>
      all(anchor, 'wp:posOffset').map(({ textContent }) => Number(textContent) / 12_700);
    const anchors = all(parsed, 'wp:anchor');
    return {
      sizes: all(parsed, 'w:pgSz').map(size => ['w:w', 'w:h'].map(side => Number(size.getAttribute(side)) / 20)),
      frames: anchors.flatMap(anchor =>
        all(anchor, 'w:sdt').length || all(anchor, 'a:blip').length
          ? []
          : [
              [
                all(anchor, 'w:t')
                  .map(({ textContent }) => textContent)
                  .join('|'),
                ...place(anchor),
              ],
            ],
      ),
      images: anchors.flatMap(anchor => (all(anchor, 'a:blip').length ? [place(anchor)] : [])),
      controls: all(parsed, 'w:sdt').map(control => [
        ...valuesOf(control, 'w:alias', 'w14:checked'),
        all(control, 'w:t')[0]?.textContent,
      ]),
    };
  }, text);

  // Word counts page sizes in twentieths of a point, so 6000 is read as 300. The quarter turn of
  // the second page swaps its sides.
  expect(sizes).toEqual([
    [300, 200],
    [200, 300],
  ]);
  // Two lines of one look are a paragraph. The places are those of the upper edges.
  expect(frames).toEqual([
    ['Nom :|Accord', 20, 30],
    ['Debout', 20, expect.closeTo(30.8, 1)],
  ]);
  // The list shows the name France, not the stored value FR.
  expect(controls).toEqual([
    ['nom', 'Durand & "fils"'],
    ['accord', '1', '☒'],
    ['pays', 'France'],
  ]);
  // A white page has no background.
  expect(images).toEqual([
    [20, 140],
    [0, 0],
  ]);
  expect(read('docProps/core.xml')).toContain('<dc:title>Essai</dc:title>');
});

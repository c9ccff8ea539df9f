import { expect, test } from 'vitest';
import { handmade, link, widget } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { pageDigests } from './pageDigest';

const LAYERED = {
  catalog: '/OCProperties<</OCGs[@layer]/D<<>>>>/AcroForm<</Fields[@field]/DA(/F 9 Tf)>>',
  layer: '<</Type/OCG/Name(Plan)>>',
  // Forms often have the resources of the page in which they stand.
  resources: '<</Font<</F @font>>/Properties<</L @layer>>/XObject<</X @form>>>>',
  form: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]/Resources @resources>> stream 0 0 5 5 re f',
  field: widget('/P @b/Parent @above'),
  above: '<</FT/Tx/T(nom)/V(Anne)/Kids[@field]>>',
  look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream 0 0 5 5 re f',
  note: '<</Type/Annot/Subtype/Square/Rect[0 0 9 9]/NM(1)/M(D:2020)/AP<</N @look>>/P @b/Popup @popup>>',
  popup: '<</Type/Annot/Subtype/Popup/Rect[0 0 9 9]/Parent @note>>',
  b: '/Annots[@field @note @popup]',
  btext: '<<>> stream /OC /L BDC /X Do EMC BT /F 20 Tf (b) Tj ET',
};

const digestsOf = async (file: Uint8Array) => pageDigests(await openPdf(file));

/** What differs between the second pages of both files. */
async function differing(pages: string, objects: Record<string, string>) {
  const [before, after] = await Promise.all([handmade('a b', LAYERED), handmade(pages, objects)].map(digestsOf));
  const [old, now] = [before?.[1], after?.at(-1)];
  return (['content', 'fields', 'comments'] as const).filter(part => old?.[part] !== now?.[part]);
}

test('the numbers of objects, other pages and a save change nothing', async () => {
  expect(await differing('c d e b', { more: '<<>>', ...LAYERED })).toEqual([]);
  const saved = await savePdf(await openPdf(handmade('a b', LAYERED)));
  expect(await digestsOf(saved)).toEqual(await digestsOf(handmade('a b', LAYERED)));
});

test.each<[what: string, part: string, objects: Record<string, string>]>([
  ['a turn', 'content', { b: `${LAYERED.b}/Rotate 90` }],
  ['a font', 'content', { font: '<</Type/Font/Subtype/Type1/BaseFont/Courier>>' }],
  ['a form inside', 'content', { form: LAYERED.form.replace('5 5', '5 6') }],
  ['a layer hidden', 'content', { catalog: LAYERED.catalog.replace('/D<<', '/D<</OFF[@layer]') }],
  ['an answer', 'fields', { above: LAYERED.above.replace('Anne', 'Zoé') }],
  ['the look of a comment', 'comments', { look: LAYERED.look.replace('5 5', '5 6') }],
  ['one more link', 'comments', { b: '/Annots[@field @note @more]', more: link('') }],
])('%s is a difference of the %s', async (_, part, objects) => {
  expect(await differing('a b', { ...LAYERED, ...objects })).toEqual([part]);
});

test('what is added for another page changes nothing', async () => {
  const more = { resources: LAYERED.resources.replace('@font', '@font/G @font').replace('@form', '@form/Y @look') };
  expect(await differing('a b', { ...LAYERED, ...more, atext: '<<>> stream /Y Do' })).toEqual([]);
  expect(await differing('a b', { ...LAYERED, ...more, btext: `${LAYERED.btext} /Y Do` })).toEqual(['content']);
});

test('what another save writes anew about a comment is none', async () => {
  expect(await differing('a b', { ...LAYERED, note: LAYERED.note.replace('2020', '2026') })).toEqual([]);
});

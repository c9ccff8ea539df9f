import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { joinBytes } from '../../shared/joinBytes';
import { appendRevision } from './appendRevision';
import { changesSince } from './changesSince';

const picture = (data: string) =>
  `<</Type/XObject/Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${data}`;
const text = (words: string) => `<<>> stream BT /F 9 Tf 20 150 Td (${words}) Tj ET`;
const note = (contents: string) => `<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/NM(n1)/T(Anne)/Contents(${contents})>>`;
const field = (value: string) =>
  `<</Type/Annot/Subtype/Widget/Rect[9 9 30 30]/FT/Tx/T(Nom)/V(${value})/AP<</N @look>>>>`;
const look = (words: string) => `<</Type/XObject/Subtype/Form/BBox[0 0 21 21]>> stream (${words}) Tj`;
const signature = (reason: string) => `<</Type/Sig/Reason(${reason})/Contents<00>>>`;

const ORDER = {
  Atext: text('Nous commandons dix chaises et une table'),
  Btext: text('Livraison en mairie avant la fin du mois'),
  Ctext: '<<>> stream 9 0 0 9 9 9 cm /Scan Do 0 0 20 20 re f',
  scan: picture('ab'),
  resources: '<</Font<</F @font>>/XObject<</Scan @scan>>>>',
  note: note('Lu'),
  name: field('Ada'),
  look: look('Ada'),
  signature: signature('Vu'),
  signed: '<</FT/Sig/T(Maire)/V @signature>>',
  A: '/Annots[@note @name]',
  B: '',
  catalog: '/AcroForm<</Fields[@name @signed]>>',
};

test.each<[string, Partial<typeof ORDER> & { pages?: string }, string[]]>([
  ['a word', { Atext: text('Nous commandons vingt chaises et une table') }, ['1 Texte modifié : « dix » → « vingt »']],
  ['a page for another one', { Btext: text('Chacun paie pour soi') }, ['2 Page remplacée par une autre.']],
  ['a picture', { scan: picture('ax') }, ['3 Image ajoutée, supprimée ou remplacée.']],
  ['a drawing', { Ctext: ORDER.Ctext.replace('20 20', '20 90') }, ['3 Dessin, couleur ou mise en page modifiés.']],
  ['a comment', { note: note('Refusé') }, ['1 Commentaire modifié : note de Anne.']],
  ['an answer', { name: field('Eve') }, ['Champ « Nom » : « Ada » → « Eve »']],
  [
    'what a field shows',
    { look: look('Eve') },
    ['1 Champ « Nom » : il se présente autrement, sans que sa réponse ait changé.'],
  ],
  ['what a signer has said', { signature: signature('Refusé') }, ['Signature « Maire » modifiée.']],
  ['a signature for none', { catalog: '/AcroForm<</Fields[@name]>>' }, ['Signature « Maire » retirée.']],
  ['the order of the pages', { pages: 'B A C' }, ['1 Page déplacée : elle était la page 2.']],
  [
    'the number of pages',
    { pages: 'A C' },
    ['1 page(s) supprimée(s) (3 → 2).', 'Page 2 de la version d’avant supprimée.'],
  ],
  [
    'pages, and turns the one that is left',
    { pages: 'B', B: '/Rotate 90' },
    [
      '2 page(s) supprimée(s) (3 → 1).',
      '1 Page pivotée, recadrée ou redimensionnée.',
      'Page 1 de la version d’avant supprimée.',
      'Page 3 de la version d’avant supprimée.',
    ],
  ],
  ['a bookmark', { catalog: `${ORDER.catalog}/Outlines<</Count 0>>` }, []],
])('who exchanges %s is found out', async (_, { pages = 'A B C', ...changed }, expected) => {
  const signed = handmade('A B C', ORDER);
  const appended = await appendRevision(signed, handmade(pages, { ...ORDER, ...changed }));
  if ('refusal' in appended) throw new Error(appended.refusal);
  const { changes, harmless } = await changesSince(joinBytes([signed, appended.update]), signed.length);
  expect(changes.map(({ page, text }) => (page ? `${page} ${text}` : text))).toEqual(expected);
  expect(harmless).toBe(false);
});

test('what only describes the document is harmless', async () => {
  const signed = handmade('A B C', ORDER);
  const appended = await appendRevision(signed, signed, 'Archivé');
  if ('refusal' in appended) throw new Error(appended.refusal);
  const found = await changesSince(joinBytes([signed, appended.update]), signed.length);
  expect(found).toEqual({ changes: [], harmless: true, kinds: [] });
});

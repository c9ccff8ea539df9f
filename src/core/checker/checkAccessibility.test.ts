import { beforeEach, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, widget } from '../../../test/fixtures/handmade';
import { liberationSans } from '../../../test/fixtures/liberationSans';
import { DECORATIVE } from '../accessibility/tagging/figures';
import { openPdf } from '../pdf/openPdf';
import { listFigures } from '../structure/readStructure';
import { setFontSource } from '../systemFonts/systemFonts';
import { checkAccessibility } from './checkAccessibility';
import { applyCheckOptions, meetsPdfUa } from './checkOptions';
import type { CheckResult } from './checkResult';
import { linkGroups } from './linkTargets';

beforeEach(() => {
  const file = { bytes: liberationSans(), subset: true };
  setFontSource(async family => (family === 'Liberation Sans' ? file : null));
  return () => setFontSource(null);
});

const check = async (pdf: Uint8Array) => checkAccessibility(await openPdf(pdf));
const failing = (results: readonly CheckResult[]) =>
  results.flatMap(({ id, status, fix }) => (status === 'fail' ? [fix ? `${id}: ${fix}` : id] : []));

const PICTURE = 'q 90 0 0 90 30 40 cm BI /W 1/H 1/BPC 8/CS/G ID x EI Q';
const letter = handmade('A', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  Atext: `<<>> stream BT /F 20 Tf 20 150 Td (Travaux) Tj ET BT /F 10 Tf 20 130 Td (La rue est barree) Tj ET ${PICTURE} ${PICTURE}`,
  A: '/Annots[@web @field @mark @popup]',
  web: link('/A<</S/URI/URI(https://a.fr)>>'),
  field: widget('/FT/Tx/T(nom)'),
  mark: '<</Subtype/Highlight/Rect[0 0 9 9]/Popup @popup>>',
  popup: '<</Subtype/Popup/Rect[0 0 9 9]/Parent @mark>>',
  layer: '<</Type/OCG/Name(Plan)>>',
  catalog: '/OCProperties<</OCGs[@layer]/D<</Order[@layer]>>>>/AcroForm<</Fields[@field]>>',
});

test('a letter may declare itself accessible once all is corrected and its pictures are described', async () => {
  expect(failing(await check(letter))).toEqual([
    'tagged: tag',
    'language: language',
    'title: title',
    'displayTitle: displayTitle',
    'fonts: fonts',
    'tooltips: tooltips',
    'tabs: tag',
  ]);

  const { page, save } = await opened(letter);
  const info = {
    title: 'Travaux',
    author: '',
    subject: '',
    keywords: '',
    language: 'fr-FR',
    displayTitle: true,
  } as const;
  const corrected = { info, tagging: true, embedFonts: true, pdfua: true };
  const mute = await save([page(0, { altTexts: ['', DECORATIVE] })], corrected);
  expect(mute.isUndeclared).toBe(true);
  expect(failing(await check(mute.bytes))).toContain('altText: altText');

  const told = await save([page(0, { altTexts: ['Un plan', DECORATIVE] })], corrected);
  expect(told.isUndeclared).toBe(false);
  const results = await check(told.bytes);
  expect(results.filter(({ status }) => status === 'fail')).toEqual([]);
  expect(results.at(-1)).toMatchObject({ id: 'pdfua', detail: 'Le document se déclare conforme PDF/UA-1.' });

  const again = await opened(told.bytes);
  expect(again.extras.pdfua).toBe(true);
  expect(again.page(0).altTexts).toEqual(['Un plan', DECORATIVE]);
  expect(listFigures(again.doc).map(({ alt }) => alt)).toEqual(['Un plan', DECORATIVE]);
});

test('a form may declare itself accessible though its boxes show signs that readers bring', async () => {
  const look = `<</BBox[0 0 9 9]/Resources<</Font<</Z @signs>>>>>> stream /Tx BMC q BT /Z 9 Tf (4) Tj ET Q EMC`;
  const form = handmade('A', {
    Atext: '<<>> stream',
    A: '/Annots[@box]',
    box: widget('/FT/Btn/T(a)/TU(Accord)/V/Oui/AS/Oui/AP<</N<</Oui @look/Off @off>>>>/DA(/ZaDb 0 Tf 0 g)'),
    look,
    off: '<</BBox[0 0 9 9]>> stream',
    signs: '<</Type/Font/Subtype/Type1/BaseFont/ZapfDingbats>>',
    catalog: '/AcroForm<</Fields[@box]/DR<</Font<</ZaDb @signs>>>>>>',
  });
  const { page, save } = await opened(form);
  const info = { title: 'Accord', author: '', subject: '', keywords: '', language: 'fr', displayTitle: true } as const;
  const fields = [{ id: 'new', kind: 'checkbox', name: 'b', tooltip: 'Avis', rect: [40, 40, 60, 60] } as const];
  expect(await save([page(0, { fields })], { info, tagging: true, pdfua: true })).toMatchObject({
    isUndeclared: false,
  });
});

test('a form stays accessible once it is filled in, though nobody has the font that it names for its answers', async () => {
  const { save } = await opened(
    handmade('A', {
      Atext: '<<>> stream',
      A: '/Annots[@name]',
      name: widget('/FT/Tx/T(nom)/TU(Nom)/DA(/F 9 Tf 0 g)'),
      own: '<</Type/Font/Subtype/Type1/BaseFont/MyriadPro-Regular/Encoding/WinAnsiEncoding>>',
      catalog: '/AcroForm<</Fields[@name]/DR<</Font<</F @own>>>>>>',
    }),
  );
  const info = { title: 'Avis', author: '', subject: '', keywords: '', language: 'fr', displayTitle: true } as const;
  const filled = await save(undefined, { info, tagging: true, pdfua: true, formValues: { nom: 'Zoé' } });
  expect(filled.isUndeclared).toBe(false);
  expect(filled.pages().join()).toContain('Zoé');
});

test('a document whose tags have its tables keeps them at each save, and another one says that it has none', async () => {
  const { save } = await opened(handmade('A'));
  const layoutOf = async (bytes: Uint8Array) => (await check(bytes)).filter(({ id }) => id === 'layout');
  const plain = await save(undefined, { tagging: true });
  expect(await layoutOf(plain.bytes)).toMatchObject([{ status: 'info', fix: 'tag' }]);
  const { bytes } = await save(undefined, { tagging: true, tagLayout: true });
  const again = await opened(bytes);
  expect(again.extras).toMatchObject({ tagging: true, tagLayout: true });
  expect(await layoutOf((await again.save()).bytes)).toEqual([]);
});

/** A page whose tags are the given elements, one after the other. */
const tagged = (elements: string, objects: Record<string, string> = {}) =>
  handmade('A', {
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
    root: `<</Type/StructTreeRoot/K[${elements}]>>`,
    ...objects,
  });
const element = (type: string, kids = '', entries = '') => `<</S/${type}/Pg @A/K[${kids}]${entries}>>`;
const row = (...cells: string[]) => element('TR', cells.join(''));

test.each<[what: string, elements: string, id: string, status: string]>([
  ['headings without a gap', `${element('H1')}${element('H2')}${element('H3')}${element('H1')}`, 'headings', 'ok'],
  ['a heading that skips a level', `${element('H1')}${element('H3')}`, 'headings', 'fail'],
  ['a first heading of the second level', element('H2'), 'headings', 'fail'],
  ['a figure with a text in its place', element('Figure', '0', '/ActualText(A)'), 'altText', 'ok'],
  ['a figure that says only blanks', element('Figure', '0', '/Alt(  )'), 'altText', 'fail'],
  [
    'a merged cell that fills its row',
    element(
      'Table',
      row(element('TH', '0', '/A<</O/Table/Scope/Column/RowSpan 2>>'), element('TD', '1')) + row(element('TD', '2')),
    ),
    'tableRegular',
    'ok',
  ],
  [
    'a row with a missing cell',
    element('Table', row(element('TD', '0'), element('TD', '1')) + row(element('TD', '2'))),
    'tableRegular',
    'fail',
  ],
  ['a cell without a row', element('Table', element('TD', '0')), 'tableStructure', 'fail'],
  ['a paragraph in a list', element('L', element('P', '0')), 'lists', 'fail'],
  ['a description over another', element('Div', element('Figure', '0', '/Alt(A)'), '/Alt(B)'), 'altNested', 'warning'],
  ['a description of nothing', element('P', '', '/Alt(A)'), 'altContent', 'warning'],
])('%s', async (_, elements, id, status) => {
  expect((await check(tagged(elements))).find(result => result.id === id)).toMatchObject({ status });
});

test('a tree that leads back to itself is read once', async () => {
  const results = await check(tagged('@ring', { ring: '<</S/Sect/K[@ring 0]>>' }));
  expect(results.find(({ id }) => id === 'altText')?.detail).toBe('Aucune figure.');
});

test('a scan is told from a page with text, also where a form draws it', async () => {
  const scan = handmade('A1 A2 A3 A4', {
    A1text: `<<>> stream ${PICTURE}`,
    A2text: `<<>> stream ${PICTURE} /Form Do`,
    A3text: `<<>> stream ${PICTURE} /Form Do`,
    A4text: '<<>> stream /Image Do',
    image: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
    form: '<</Subtype/Form/BBox[0 0 99 99]/Resources @resources>> stream BT /F 9 Tf (a) Tj ET',
    resources: '<</Font<</F @font>>/XObject<</Form @form/Image @image>>>>',
  });
  expect((await check(scan)).find(({ id }) => id === 'scanned')?.detail).toMatch(/^Page\(s\) 1, 4 :/);
});

test('a check that is skipped is only told, and still keeps the document from declaring itself', async () => {
  const results = await check(tagged(element('Figure', '0')));
  const shown = applyCheckOptions(results, new Set(['altText']));
  expect(shown.find(({ id }) => id === 'altText')).toEqual({
    id: 'altText',
    category: 'Contenu des pages',
    label: 'Texte de remplacement des figures',
    status: 'info',
    detail: 'Contrôle non demandé (options du vérificateur).',
  });
  expect(meetsPdfUa(results)).toBe(false);
});

test('a link that goes on in the next line is one link', () => {
  const at = (y: number) => [0, y, 90, y + 10] as const;
  expect([linkGroups([at(100), at(88)]), linkGroups([at(500), at(88)])]).toEqual([1, 2]);
});

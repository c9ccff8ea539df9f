import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, link, outline, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { allDicts } from '../../pdf/cleanup';
import { dictAt, dictsAt, nameAt, numberAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFDict } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { hexText } from '../../pdf/textString';
import { listFigures, readAltTexts } from '../../structure/readStructure';
import type { ReadingZone, TableCell } from '../zones/readingZone';
import { autoTag } from './autoTag';
import type { MarkedItem } from './markedItem';
import { writeStructure } from './writeStructure';

const tagsOf = (pdf: Uint8Array) =>
  (pdfReaders(pdf).carries().tags ?? []).map(line => line.replace(/<\/Obj .*\/OBJR>/, '→').replaceAll('/Pg p1 ', ''));

const PICTURE = 'q 9 0 0 9 30 40 cm BI /W 1/H 1/BPC 8/CS/G ID x EI Q';
const TEXT = 'BT /F 20 Tf 20 150 Td (Titre) Tj ET BT /F 10 Tf 20 100 Td (Un paragraphe) Tj ET';

test('texts, pictures, links, fields and comments are read, each once', async () => {
  const doc = await openPdf(
    handmade('A1 A2', {
      A1text: `<<>> stream ${TEXT} ${PICTURE} ${PICTURE}`,
      A1: '/Annots[@web @chapter @author @field @popup 7 @note @marks]',
      A2: '/Annots[@note]',
      web: link('/A<</S/URI/URI(https://a.fr)>>'),
      chapter: link('/Dest(fin)/Contents()'),
      author: link('/Dest[@A2/Fit]/Contents(Suite)'),
      field: widget('/FT/Tx/T(lieu_deNaissance)'),
      note: '<</Subtype/Text/Rect[0 0 9 9]/Contents(remarque)>>',
      popup: '<</Subtype/Popup/Rect[0 0 9 9]/StructParent 3>>',
      marks: '<</Subtype/PrinterMark/Rect[0 0 9 9]>>',
      catalog: '/Names<</Dests<</Names[(fin)[@A2/Fit]]>>>>',
    }),
  );
  await autoTag(doc, { altTexts: new Map([[0, ['', ' Un logo ']]]), language: 'fr' });
  const bytes = await savePdf(doc);
  const box = '/A </BBox [30 40 39 49] /O /Layout>';
  expect(tagsOf(bytes)).toEqual([
    '</S /Document /Type /StructElem> ',
    ' </S /H1> 0',
    ' </S /P> 1',
    ` <${box} /OPdfFigure 0 /S /Figure> 2`,
    ` <${box} /Alt u:Un logo /OPdfFigure 1 /S /Figure> 3`,
    ' </Alt u:Lien vers https://a.fr /S /Link> →',
    ' </Alt u:Lien vers la page 2 /S /Link> →',
    ' </Alt u:Suite /S /Link> →',
    ' </S /Form> →',
    ' </Alt u:remarque /S /Annot> →',
    ' </Pg p2 /S /H1> 0',
  ]);
  expect(pdfReaders(bytes).everything()).toContain(`/TU ${hexText('Lieu de naissance')}`);

  const again = await openPdf(bytes);
  expect([...readAltTexts(again)]).toEqual([[0, ['', 'Un logo']]]);
  expect(listFigures(again)).toEqual([
    { page: 0, number: 0, bbox: [30, 40, 39, 49], alt: '' },
    { page: 0, number: 1, bbox: [30, 40, 39, 49], alt: 'Un logo' },
  ]);
});

const text = (mcid: number, y: number, more: Partial<MarkedItem> = {}): MarkedItem => ({
  kind: 'text',
  mcid,
  x: 0,
  y,
  size: 10,
  chars: 9,
  ...more,
});
const figure = (mcid: number, number: number, zone: number): MarkedItem => ({
  ...text(mcid, 0, { zone, size: 0, figure: number, bbox: [0, 0, 9, 9] }),
  kind: 'figure',
});

async function written(items: readonly MarkedItem[], zones: readonly ReadingZone[], altTexts: string[] = []) {
  const doc = await openPdf(handmade('A1'));
  writeStructure(doc, { pages: [{ page: doc.getPage(0), zones, items, altTexts, decorative: [] }], forms: [] }, {});
  const bytes = await savePdf(doc);
  return { bytes, tags: tagsOf(bytes).slice(1), altTexts: readAltTexts(await openPdf(bytes)).get(0) };
}

test('zones are read in their order, and what lies in none where it stands', async () => {
  const zones: ReadingZone[] = [
    { id: 'c', type: 'FigureCaption', rect: [0, 300, 99, 400], alt: 'Plan' },
    { id: 'l', type: 'L', rect: [0, 100, 99, 200] },
    { id: 'e', type: 'P', rect: [0, 90, 99, 99] },
    { id: 'p', type: 'P', rect: [0, 200, 99, 300] },
  ];
  const items = [
    text(0, 500),
    text(1, 150, { zone: 1, label: true }),
    text(2, 150, { zone: 1, x: 20 }),
    text(3, 138, { zone: 1, x: 20 }),
    text(4, 126, { zone: 1 }),
    text(5, 310, { zone: 0 }),
    figure(6, 0, 0),
    text(7, 50),
    text(8, 250, { zone: 3 }),
    figure(9, 1, 3),
    figure(10, 2, 3),
  ];
  const { tags, altTexts } = await written(items, zones, ['', '', 'Un logo']);
  const box = (zone: string) => `/A </BBox [${zone}] /O /Layout>`;
  expect(tags).toEqual([
    ' </S /P> 0',
    ` <${box('0 300 99 400')} /Alt u:Plan /OPdfFigure 0 /OPdfZone u:c /S /Figure> 6`,
    '  </S /Caption> 5',
    ' </OPdfZone u:l /S /L> ',
    '  </S /LI> ',
    '   </S /Lbl> 1',
    '   </S /LBody> 2,3',
    '  </S /LI> ',
    '   </S /LBody> 4',
    // A picture that says something is heard within its text.
    ' </OPdfZone u:p /S /P> 8,9',
    `  <${box('0 0 9 9')} /Alt u:Un logo /OPdfFigure 2 /S /Figure> 10`,
    ' </S /P> 7',
  ]);
  expect(altTexts).toEqual(['', '', 'Un logo']);
});

test('tables have their rows, headers and merged cells, and lose no text to a damaged grid', async () => {
  const cell = (row: number, col: number, more: Partial<TableCell> = {}): TableCell => ({
    row,
    col,
    rowSpan: 1,
    colSpan: 1,
    header: false,
    ...more,
  });
  const cells = [
    cell(0, 0, { header: true, colSpan: 2, id: 'a' }),
    cell(1, 0, { headers: ['a'], id: 'a' }),
    cell(1, 1),
    cell(-1, 5, { rowSpan: 9, colSpan: 9 }),
  ];
  const table = { rows: 2, cols: 6, cells };
  const zones: ReadingZone[] = [{ id: 't', type: 'Table', rect: [0, 0, 60, 20], table }];
  const at = (mcid: number, x: number, y: number) => text(mcid, y, { x, size: 1, zone: 0 });
  const { bytes, tags } = await written([at(0, -1, 15), at(1, 5, 5), at(2, 15, 5), at(3, 55, 5)], zones);
  expect(tags).toEqual([
    ' </OPdfZone u:t /S /Table> ',
    '  </S /TR> ',
    '   </A </ColSpan 2 /O /Table /Scope /Column> /ID u:a /S /TH> 0,3',
    '  </S /TR> ',
    '   </A </Headers [u:a] /O /Table> /S /TD> 1',
    '   </S /TD> 2',
  ]);
  expect(pdfReaders(bytes).everything()).toMatch(/\/IDTree/);
});

test('nothing leads into the tree that was there before', async () => {
  const { doc } = await opened(
    handmade('A1 A2', {
      catalog: '/StructTreeRoot @root/Outlines @outlines/Names<</Dests<</Names[(x) @place]>>>>',
      root: '<</K @old/RoleMap<</Secret/P>>>>',
      old: '<</S/Secret/P @root/Pg @A1/Alt(secret)/K 0>>',
      ...outline(['/Title(a)/SE @old/Dest[@A1/Fit]', '/Title(b)/A<</S/GoTo/D[@A1/Fit]/SD[@old/Fit]>>']),
      place: '<</D[@A2/Fit]/SD[@old/Fit]>>',
      A1text: '<<>> stream /Form Do',
      A1: '/Resources<</XObject @drawings>>/StructParents 5/Annots[@hidden]',
      drawings: '<</Form @form/SE @form/D @form/SD @form>>',
      form: '<</Subtype/Form/BBox[0 0 9 9]/StructParents 7>> stream 0 0 9 9 re f',
      hidden: '<</Subtype/Popup/Rect[0 0 9 9]/StructParent 8>>',
    }),
  );
  await autoTag(doc);
  const { carries, everything } = pdfReaders(await savePdf(doc));
  expect(everything()).not.toMatch(/secret|Secret|StructParents? [5-9]/);
  expect(carries()).toMatchObject({ bookmarks: ['a → [p1 /Fit]', expect.stringMatching(/^b → /)] });
  // Drawings may have the same names.
  expect(everything()).toMatch(/\/D (\d+ 0 R)\s+\/Form \1\s+\/SD \1\s+\/SE \1/);
});

test('the keys of forms come first, then those of each page and what lies on it', async () => {
  const { doc } = await opened(
    handmade('A1 A2', {
      A1: '/Annots[@link]',
      link: link('/Dest[@A2/Fit]'),
      A2: '/Resources<</XObject<</Form @form>>/Font<</F @font>>>>',
      A2text: '<<>> stream /Form Do',
      form: '<</Subtype/Form/BBox[0 0 99 99]/Resources<</Font<</F @font>>>>>> stream BT /F 9 Tf (texte) Tj ET',
    }),
  );
  await autoTag(doc);
  const bytes = await savePdf(doc);
  expect(tagsOf(bytes).slice(1)).toEqual([
    ' </S /H1> 0',
    expect.stringContaining('/Link'),
    expect.stringMatching(/Pg p2 .* <\/MCID 0 .*\/Stm .*\/Type \/MCR>/),
  ]);
  const key = (dict: PDFDict) => numberAt(dict, 'StructParents') ?? numberAt(dict, 'StructParent') ?? [];
  const next = numberAt(dictAt(doc.catalog, 'StructTreeRoot'), 'ParentTreeNextKey');
  const [form] = allDicts(doc).filter(dict => nameAt(dict, 'Subtype') === 'Form');
  const [first, second] = doc.getPages().map(page => page.node);
  const holders = [form, first, ...dictsAt(first, 'Annots'), second];
  expect([...holders.map(dict => dict && key(dict)), next]).toEqual([0, 1, 2, 3, 4]);
});

test('what is said of a link follows its page, unless its author has said it', async () => {
  const file = handmade('A1 A2 A3', {
    A1: '/Annots[@link @author]',
    link: link('/Dest[@A3/Fit]'),
    author: link('/Dest[@A3/Fit]/Contents(Suite)'),
  });
  const first = await (await opened(file)).save(undefined, { tagging: true });
  const second = await (await opened(first.bytes)).save([0, 2], { tagging: true });
  const said = [first, second].map(({ has }) => has.tags.join().match(/(?<=Alt u:)[^/]*\w/g));
  expect(said).toEqual([
    ['Lien vers la page 3', 'Suite'],
    ['Lien vers la page 2', 'Suite'],
  ]);
});

test('fields that were passed by rows still are', async () => {
  const field = (name: string, rect: string) => `<</Subtype/Widget/FT/Tx/T(${name})/Rect[${rect}]>>`;
  const doc = await openPdf(
    handmade('A1', {
      A1: '/Tabs/R/Annots[@low @right @left @link]',
      low: field('low', '0 0 9 9'),
      right: field('right', '50 90 59 99'),
      left: field('left', '0 90 9 99'),
      link: link('/Dest[@A1/Fit]'),
    }),
  );
  await autoTag(doc);
  const { fields, pages } = pdfReaders(await savePdf(doc)).carries();
  expect(fields.map(line => line.split(' ')[1])).toEqual(['left', 'right', 'low']);
  expect(pages).toEqual([expect.stringContaining('/Tabs /S')]);
});

import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { asDict, dictAt, itemsAt, nameAt, numberAt } from '../pdf/objects';
import { PDFArray } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { finishStructure } from './finishStructure';
import { isTagged, structureRoot } from './mergeStructure';

const tagged = (pages: string, root: string, objects: Record<string, string>, catalog = '') =>
  handmade(pages, { catalog: `/StructTreeRoot<<${root}>>${catalog}`, ...objects });

test('on a redacted page, what is no longer drawn leaves the tree with the texts that repeat it', async () => {
  const { doc } = await opened(
    tagged('A1 A2', '/K @top', {
      A1text: '<<>> stream /P<</MCID 2>>BDC EMC',
      top: '<</S/Sect/Alt(secret)/K[@gone @cut @other @top]>>',
      gone: '<</S/H1/Pg @A1/K[0<</Type/MCR/Stm @form/MCID 0>>]>>',
      cut: '<</S/P/Pg @A1/ActualText(secret)/K[1 2]>>',
      other: '<</S/Figure/Pg @A2/Alt(logo)/K 0>>',
      form: '<</BBox[0 0 9 9]>> stream %secret',
    }),
  );
  expect(finishStructure(doc, { pages: new Map([[doc.getPage(0), new Set([1])]]) })).toBe(3);
  expect(pdfReaders(await savePdf(doc)).everything()).not.toContain('secret');

  const owners = itemsAt(dictAt(structureRoot(doc), 'ParentTree'), 'Nums').filter(item => item instanceof PDFArray);
  const roles = owners.map(list => list.asArray().map(ref => nameAt(asDict(doc.context.lookup(ref)), 'S')));
  expect(doc.getPages().map(page => numberAt(page.node, 'StructParents'))).toEqual([0, 1]);
  expect(roles).toEqual([[undefined, undefined, 'P'], ['Figure']]);
});

test('a cell that is wholly redacted stays, or those behind it would change their column', async () => {
  const cell = (mcid: number) => `<</S/TD/Pg @A1/K[<</S/P/Pg @A1/ActualText(secret)/K ${mcid}>>]>>`;
  const row = (...cells: number[]) => `<</S/TR/K[${cells.map(cell).join('')}]>>`;
  const { doc } = await opened(
    tagged('A1', `/K<</S/Table/K[${row(0, 1, 2)}${row(3, 4)}]>>`, {
      A1text: '<<>> stream /P<</MCID 0>>BDC EMC /P<</MCID 2>>BDC EMC',
    }),
  );
  finishStructure(doc, { pages: new Map([[doc.getPage(0), new Set([1, 3, 4])]]) });
  const kidsOf = (element: unknown) => itemsAt(asDict(element as never), 'K').map(kid => doc.context.lookup(kid));
  const [table] = kidsOf(structureRoot(doc));
  expect(kidsOf(table).map(row => kidsOf(row).map(cell => kidsOf(cell).length))).toEqual([[1, 0, 1]]);
});

test('corrected text is read in its place, without what the tree says of the old one', async () => {
  const marked = (mcid: number, text: string, y: number) =>
    `/P<</MCID ${mcid}>>BDC BT /F 9 Tf 9 ${y} Td(${text})Tj ET EMC `;
  const { doc, page, save } = await opened(
    tagged('A1', '/K<</S/P/Pg @A1/ActualText(un deux trois)/Alt(deux)/T(deux)/K[0 1 2]>>', {
      A1: '/StructParents 0/PieceInfo<</Program<</Private(deux)>>>>',
      A1text: `<<>> stream ${marked(0, 'un', 99)}${marked(1, 'deux', 50)}${marked(2, 'trois', 9)}`,
    }),
  );
  const [, block] = textBlocks(readPageText(doc.getPage(0)));
  const edit = { id: 'x', runs: block?.runs ?? [], original: 'deux', text: 'six', offset: [0, 0] as const };
  const { has, failedTextEdits, everything } = await save([page(0, { textEdits: [edit] })]);
  expect([failedTextEdits, has.tags]).toEqual([0, ['</Pg p1 /S /P> 0,</MCID 3 /Pg p1 /Type /MCR>,2']]);
  expect(everything()).not.toContain('deux');
});

test('an element has all lines of its corrected text, which is written as one', async () => {
  const A1text = "<<>> stream /P<</MCID 0>>BDC BT /F 9 Tf 12 TL 9 99 Td(un et un)Tj(deux)' ET EMC";
  const { doc, page, save } = await opened(tagged('A1', '/K<</S/P/Pg @A1/K 0>>', { A1: '/StructParents 0', A1text }));
  const [block] = textBlocks(readPageText(doc.getPage(0)));
  const runs = block?.runs ?? [];
  const edit = { id: 'x', runs, original: 'un et un\ndeux', text: 'un et un six', offset: [0, 0] as const };
  const { has } = await save([page(0, { textEdits: [edit] })]);
  expect(has.tags).toEqual(['</Pg p1 /S /P> </MCID 1 /Pg p1 /Type /MCR>']);
});

test.each([
  ['a heading', '<</S/Sect/K[<</S/H1/Pg @A1/K 0>>]>>', ['Sect', ' H1 1', ' P 2', ' P 3']],
  ['an item', '<</S/L/K[<</S/LI/K[<</S/Span/Pg @A1/K 0>>]>>]>>', ['L', ' LI', '  Span 1', '  LBody 2', '  LBody 3']],
  ['a text that nothing holds', '<</S/P/Pg @A1/K 0>>', ['P 1', 'P 2', 'P 3']],
])('a paragraph typed below %s is an element of its own', async (_, tags, expected) => {
  const A1text = '<<>> stream /P<</MCID 0>>BDC BT /F 9 Tf 9 99 Td(un)Tj ET EMC';
  const { doc, page, save } = await opened(tagged('A1', `/K${tags}`, { A1: '/StructParents 0', A1text }));
  const [block] = textBlocks(readPageText(doc.getPage(0)));
  const edit = { id: 'x', runs: block?.runs ?? [], original: 'un', text: 'un\nsix\ndix', offset: [0, 0] as const };
  const { has } = await save([page(0, { textEdits: [edit] })]);
  const plain = has.tags.map(tag => tag.replace(/<.*?\/S \/(\w+).*?>(?: <\/MCID (\d).*)?/, '$1 $2').trimEnd());
  expect(plain).toEqual(expected);
});

test('text that was commented on no longer says what the comment said', async () => {
  const { page, save } = await opened(
    tagged('A1', '/K@remark/RoleMap<</Remarque/Annot>>', {
      A1: '/StructParents 0/Annots[@mark]',
      A1text: '<<>> stream /P<</MCID 0>>BDC BT /F 9 Tf 9 99 Td(texte)Tj ET EMC',
      remark: '<</S/Remarque/Pg @A1/Alt(secret)/K[0<</Type/OBJR/Obj @mark>>]>>',
      mark: '<</Type/Annot/Subtype/Highlight/Rect[0 0 9 9]/Contents(secret)/StructParent 1>>',
    }),
  );
  const deleted = await save([page(0, { annotations: [] })]);
  expect(deleted.has.tags).toEqual(['</Pg p1 /S /Remarque> 0']);
  const annotations = page(0).annotations.map(comment => ({ ...comment, contents: 'neuf' }));
  const reworded = await save([page(0, { annotations })]);
  expect(reworded.has.tags).toEqual([expect.stringMatching(/^<\/Pg p1 \/S \/Remarque> 0,.*OBJR/)]);
  for (const { everything } of [deleted, reworded]) expect(everything()).not.toContain('secret');
});

test('a tree without content goes, and so do the keys into it', async () => {
  const file = tagged('A1 A2', '/K<</S/P/Pg @A2/K 0>>', { A1: '/StructParents 4' });
  const { bytes, everything } = await (await opened(file)).save([0]);
  expect(isTagged((await opened(bytes)).doc)).toBe(false);
  expect(everything()).not.toContain('StructParents');
});

test('joined documents become one, in which each keeps its language and the first its roles', async () => {
  const file = (page: string, language: string, role: string) =>
    tagged(
      page,
      `/K<</S/Doc/Pg @${page}/K<</S/Mine/K 0>>>>/RoleMap<</Doc/Document/Mine/${role}>>`,
      {},
      `/Lang(${language})`,
    );
  const { has, everything } = await (await opened(file('A1', 'fr', 'P'), file('B1', 'de', 'H1'))).save();
  expect(has.tags).toEqual([
    '</S /Document /Type /StructElem> ',
    ' </Pg p1 /S /Mine> 0',
    ' </Lang u:de /Pg p2 /S /Mine> 0',
  ]);
  expect(everything()).toContain('/Mine /P');
});

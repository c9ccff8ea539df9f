import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, link, widget } from '../../../../test/fixtures/handmade';
import { pageContentStreams } from '../../content/pageContent';
import { dictAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { finishStructure } from '../../structure/finishStructure';
import { applyTagEdit } from './applyTagEdit';
import { readTagTree } from './readTagTree';
import { searchContent } from './searchContent';
import type { TagEdit, TagNode, TagPath } from './tagTree';

/** As "Sect(1:3 [2] P(0:0))": the pages and numbers of its content, how many objects it names, and its kids. */
const written = (nodes: readonly TagNode[]): string =>
  nodes
    .map(({ role, content, objects, kids }) => {
      const own = content.map(({ page, mcid }) => `${page}:${mcid}`);
      const inner = [...own, objects ? `[${objects}]` : '', written(kids)].filter(Boolean).join(' ');
      return `${role}${inner && `(${inner})`}`;
    })
    .join(' ');

/** As the build does it: the structure is brought in line before and after the change. */
async function change(objects: Record<string, string>, edit: TagEdit) {
  const { doc } = await opened(handmade('A1 A2', objects));
  finishStructure(doc);
  const result = await applyTagEdit(doc, edit);
  finishStructure(doc);
  return { doc, result, tree: written(readTagTree(doc).kids ?? []) };
}

const report = {
  catalog: '/StructTreeRoot<</K @report>>',
  report: '<</S/Document/K[@title @part @text]>>',
  title: '<</S/H1/Pg @A1/K 0>>',
  part: '<</S/Sect/Pg @A2/K[<</S/P/K 0>> 1 <</S/Div/K<</S/P>>>>]>>',
  text: '<</S/P/Pg @A1/K[1 2]>>',
};

test.each<[edit: TagEdit, tree: string, result: object]>([
  [
    { kind: 'move', from: [0, 0], toParent: [0, 1] },
    'Document(Sect(1:1 P(1:0) Div(P) H1(0:0)) P(0:1 0:2))',
    { path: [0, 0, 2] },
  ],
  [
    { kind: 'move', from: [0, 0], toParent: [0], at: 2 },
    'Document(Sect(1:1 P(1:0) Div(P)) H1(0:0) P(0:1 0:2))',
    { path: [0, 1] },
  ],
  [
    { kind: 'move', from: [0, 1, 0], toParent: [], at: 0 },
    'P(1:0) Document(H1(0:0) Sect(1:1 Div(P)) P(0:1 0:2))',
    { path: [0] },
  ],
  [
    {
      kind: 'merge',
      paths: [
        [0, 2],
        [0, 0],
        [0, 1],
      ],
    },
    'Document(H1(0:0 1:1 0:1 0:2 P(1:0) Div(P)))',
    { path: [0, 0], count: 3 },
  ],
  [{ kind: 'removeEmpty' }, 'Document(H1(0:0) Sect(1:1 P(1:0)) P(0:1 0:2))', { count: 2 }],
  [{ kind: 'remove', path: [0, 1] }, 'Document(H1(0:0) P(0:1 0:2))', {}],
  [
    { kind: 'add', parent: [0, 0], role: 'Résumé' },
    'Document(H1(0:0 Résumé) Sect(1:1 P(1:0) Div(P)) P(0:1 0:2))',
    { path: [0, 0, 0] },
  ],
])('%j', async (edit, tree, result) => {
  expect(await change(report, edit)).toMatchObject({ tree, result });
});

test('of the tags without content, those stay that say something, and the cells of a row', async () => {
  const { tree, result } = await change(
    {
      catalog: '/StructTreeRoot<</K[@picture @row @section]/RoleMap<</Case/TD>>>>',
      picture: '<</S/P/K<</S/Figure/Pg @A1/Alt(Courbe)>>>>',
      row: '<</S/TR/K[<</S/Case/K<</S/P>>>> <</S/TD/Pg @A1/K 0>>]>>',
      section: '<</S/Sect/Alt( )/K<</S/P>>>>',
    },
    { kind: 'removeEmpty' },
  );
  expect([tree, result]).toEqual(['P(Figure) TR(Case TD(0:0))', { count: 3 }]);
});

test('a picture that an element names is marked where it is drawn, unless a mark says already how it is read', async () => {
  const { doc, result } = await change(
    {
      catalog: '/StructTreeRoot<</K<</S/Figure/Pg @A1/K<</Type/OBJR/Obj @logo>>>>>>',
      A1: '/Resources<</XObject<</Logo @logo/Other @other>>>>',
      A1text: '<<>> stream q /Logo Do /Other Do Q /P<</MCID 0>>BDC /Logo Do EMC',
      logo: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
      other: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
    },
    { kind: 'artifact', path: [0], as: {} },
  );
  const [content] = pageContentStreams(doc.getPage(0));
  expect([result, latin1(streamBytes(content as PDFStream))]).toEqual([
    { count: 1 },
    'q /Artifact BMC /Logo Do EMC /Other Do Q /P<</MCID 0>>BDC /Logo Do EMC',
  ]);
});

test.each<[edit: TagEdit, message: string]>([
  [{ kind: 'move', from: [0, 1], toParent: [0, 1, 0] }, 'elle-même'],
  [
    {
      kind: 'merge',
      paths: [
        [0, 0],
        [0, 1, 0],
      ],
    },
    'même parent',
  ],
  [
    {
      kind: 'merge',
      paths: [
        [0, 0],
        [0, 0],
      ],
    },
    'au moins deux',
  ],
  [{ kind: 'remove', path: [0, 3] }, 'introuvable'],
  [{ kind: 'content', page: 0, role: 'P', shown: new Map([[1, 'autre texte']]) }, 'enregistrez-le'],
])('%j is refused', async (edit, message) => {
  await expect(change(report, edit)).rejects.toThrow(message);
});

test('an element that becomes an artifact is one in each stream that shows it, and no other stream changes', async () => {
  const marked = (tag: string, mcid: number) => `/${tag}<</MCID ${mcid}>>BDC EMC`;
  const { doc, result, tree } = await change(
    {
      catalog: '/StructTreeRoot<</K[@part <</S/P/Pg @A2/K 3>>]>>',
      part: '<</S/Sect/Pg @A1/K[3 <</S/P/K[4 <</Type/MCR/MCID 0/Stm @form>>]>> <</Type/MCR/Pg @A2/MCID 0>>]>>',
      A1: '/Resources<</Properties<</Four<</MCID 4>>>>/XObject<</Fm @form>>>>',
      A1text: '[@layer @one @two @layer]',
      layer: '<</OPdfLayer true>> stream q ',
      // The mark begins in one stream and ends in the next.
      one: `<<>> stream ${marked('P', 2)} /P <</MCID 3>>`,
      two: '<</Mine 1>> stream BDC(3)Tj EMC/P/Four BDC(4)Tj EMC',
      form: `<</Subtype/Form/BBox[0 0 9 9]/StructParents 7>> stream ${marked('P', 0)}${marked('P', 1)}`,
      A2text: `<<>> stream ${marked('P', 0)}${marked('P', 3)}`,
    },
    { kind: 'artifact', path: [0], as: { type: 'Pagination', attached: ['Top', 'Top', 'Left'] } },
  );
  const mark = '/Artifact <</Type /Pagination /Attached [/Top /Left]>> BDC';
  const texts = doc.getPages().map(page => pageContentStreams(page).map(stream => latin1(streamBytes(stream))));
  expect(texts).toEqual([
    ['q ', `${marked('P', 2)} ${mark}`, `(3)Tj EMC${mark}(4)Tj EMC`, 'q '],
    [`${mark} EMC${marked('P', 3)}`],
  ]);
  const form = streamAt(dictAt(dictAt(doc.getPage(0).node, 'Resources'), 'XObject'), 'Fm');
  expect(latin1(streamBytes(form as PDFStream))).toBe(`${mark} EMC${marked('P', 1)}`);
  // Its old number would lead to the element of the other page.
  expect(numberAt(form?.dict, 'StructParents')).toBeUndefined();
  expect([result, tree]).toEqual([{ count: 4 }, 'P(1:3)']);
});

const shows = (mcid: number, text: string) => `/P<</MCID ${mcid}>>BDC BT /F 9 Tf 9 ${99 - mcid} Td(${text})Tj ET EMC `;

test.each<[parent: TagPath | undefined, tree: string, path: TagPath]>([
  [undefined, 'Document(P(0:1) Sect(P(1:0)) H1(0:0 0:2))', [0, 2]],
  [[0, 2], 'Document(P(0:1) Sect(P(1:0) H1(0:0 0:2)))', [0, 1, 1]],
  // One that is emptied stays when the new element goes into it.
  [[0, 0], 'Document(P(H1(0:0 0:2)) P(0:1) Sect(P(1:0)))', [0, 0, 0]],
])('selected text becomes a tag in %j, found before others go', async (parent, tree, path) => {
  const edited = await change(
    {
      catalog: '/StructTreeRoot<</K @all>>',
      all: '<</S/Document/K[<</S/P/Pg @A1/K 0>> <</S/P/Pg @A1/K[1 2]>> <</S/Sect/K<</S/P/Pg @A2/K 0>>>>]>>',
      A1text: `<<>> stream ${shows(0, 'Un titre')}${shows(1, 'Texte')}${shows(2, 'long')}`,
    },
    {
      kind: 'content',
      page: 0,
      role: 'H1',
      shown: new Map([
        [2, 'long'],
        [0, 'Un  titre'],
      ]),
      ...(parent && { parent }),
    },
  );
  expect(edited).toMatchObject({ tree, result: { path } });
});

test('comments, links and fields get a tag that says what they are, once', async () => {
  const objects = {
    A1: '/Annots[@known @link @field @popup]',
    A2: '/Annots[@note]',
    known: link(''),
    link: link('/Contents( )'),
    field: widget('/Parent<</TU(Votre nom)>>/T(nom)'),
    popup: '<</Subtype/Popup>>',
    note: '<</Subtype/Text/Contents(relire)/Rect[0 0 9 9]>>',
    catalog: '/StructTreeRoot<</K<</S/Document/K<</S/Link/Pg @A1/K<</Type/OBJR/Obj @known>>>>>>>>',
  };
  const { doc, tree } = await change(objects, {
    kind: 'annotations',
    options: { prefix: 'Champ : ', fieldsOnly: true },
  });
  expect(tree).toBe('Document(Link([1]) Form([1]))');
  expect(searchContent(doc, 'annotations')).toEqual({
    found: [
      { page: 0, text: 'Link' },
      { page: 1, text: 'Text — relire' },
    ],
    count: 2,
  });
  expect(await applyTagEdit(doc, { kind: 'annotations', options: {} })).toEqual({ count: 2 });
  expect(await applyTagEdit(doc, { kind: 'annotations', options: {} })).toEqual({ count: 0 });
  const kids = readTagTree(doc).kids?.[0]?.kids ?? [];
  expect(kids.map(({ role, alt }) => [role, alt])).toEqual([
    ['Link', undefined],
    ['Form', 'Champ : Votre nom'],
    ['Link', undefined],
    ['Annot', 'relire'],
  ]);
});

import { expect, test } from 'vitest';
import { replacement } from '../../../../test/fixtures/comments';
import { handmade } from '../../../../test/fixtures/handmade';
import { createBinaries } from '../../document/binaries';
import { openPdf } from '../../pdf/openPdf';
import { hexText } from '../../pdf/textString';
import type { Annotation, CommentOf } from '../annotation';
import { annotationBounds } from '../shape/bounds';
import { translateAnnotation } from '../shape/changeShape';
import { keptLook, type TakenComment } from '../takenComment';
import { readPageComments } from './readComments';

/** What is read of a page with these annotations, given by their entries. The other objects are whole. */
async function read(entries: Record<string, string>, others: Record<string, string> = {}) {
  const names = Object.keys(entries);
  const dicts = names.map(name => [name, `<</Type/Annot/Rect[10 20 110 60]${entries[name]}>>`]);
  const file = handmade('page', {
    ...others,
    ...Object.fromEntries(dicts),
    page: `/Annots[<</Subtype/Text/Rect[0 0 9 9]>> @${names.join(' @')}]`,
  });
  const binaries = createBinaries();
  return { ...readPageComments((await openPdf(file)).getPage(0), binaries), binaries };
}
const readOne = async (entries: string) => (await read({ one: entries })).comments[0];

test.each<[string, object]>([
  [
    '/Subtype/Highlight/T(Anne)/Contents(a\\r\\nb\\rc)/C[1 0 0]/CA .4/QuadPoints[10 60 50 60 10 50 50 50 1 2 3]/F 132',
    {
      kind: 'highlight',
      author: 'Anne',
      contents: 'a\nb\nc',
      color: [1, 0, 0],
      opacity: 0.4,
      quads: [[10, 50, 50, 60]],
      locked: true,
    },
  ],
  [
    '/Subtype/Squiggly/C[.5]',
    { kind: 'underline', squiggly: true, color: [0.5, 0.5, 0.5], quads: [[10, 20, 110, 60]] },
  ],
  ['/Subtype/StrikeOut/C[0 1 1 .5]/QuadPoints[0 0 0 40 10 0 10 40]', { color: [0.5, 0, 0], rotation: 90 }],
  ['/Subtype/Text/Name/Help/C[]', { kind: 'note', at: [10, 60], icon: 'Help', color: [1, 0.85, 0.1] }],
  ['/Subtype/Text/RC(<body><p>rien</p><p>d&#39;autre</p></body>)', { contents: "rien\nd'autre" }],
  [
    '/Subtype/Square/RD[1 2 3 4]/BS<</W 3/S/D>>/IC[1 1 0]',
    { kind: 'rectangle', rect: [11, 22, 107, 56], width: 3, dash: 'dash', fill: [1, 1, 0] },
  ],
  ['/Subtype/Circle/Border[0 0 2]/BE<</S/C/I 2>>', { kind: 'ellipse', rect: [10, 20, 110, 60], width: 2, cloudy: 2 }],
  ['/Subtype/Line/L[1 2 3 4]/LE[/None/OpenArrow]/BS<</W 0>>', { kind: 'arrow', from: [1, 2], to: [3, 4], width: 1 }],
  ['/Subtype/Line/L[1 2 3 4]/LE[/circle/None]', { kind: 'line', ends: ['circle', 'none'] }],
  ['/Subtype/Ink/InkList[[1 2 3 4 5][][/x 1 7 8]]', { kind: 'ink', strokes: [points(1, 2, 3, 4), points(7, 8)] }],
  [
    '/Subtype/Polygon/Vertices[0 0 9 0 9 9]/BE<</S/C/I 2>>',
    { kind: 'cloud', points: points(0, 0, 9, 0, 9, 9), intensity: 2 },
  ],
  ['/Subtype/PolyLine/Vertices[0 0 9 0]', { kind: 'polyline' }],
  ['/Subtype/Stamp/Name/SBNotApproved/Rotate 91', { kind: 'stamp', label: 'REJETÉ', rotation: 90 }],
  ['/Subtype/Stamp/Name/#23Draft', { label: 'BROUILLON' }],
  // The "#" is not escaped: "DA" passes for the code of a letter.
  [
    '/Subtype/Stamp/Name/#DApproved/T(Anne)/M(D:20240501)',
    { label: 'APPROUVÉ', sublabel: expect.stringMatching(/2024.* · Anne$/) },
  ],
])('another program’s %s', async (entries, comment) => {
  expect(await readOne(entries)).toMatchObject(comment);
});

function points(...numbers: number[]) {
  return numbers.flatMap((x, at) => (at % 2 ? [] : [[x, numbers[at + 1]]]));
}

test.each<[string, object]>([
  // Without a word about it, readers draw a border of one point in the colour of /DA.
  [
    '/C[1 1 0]',
    { fill: [1, 1, 0], border: { width: 1, color: [0, 0, 1] }, color: [0, 0, 1], fontSize: 10, font: null },
  ],
  // The colour of the text as background would hide it.
  ['/C[0 0 1]/BS<</W 0>>', { fill: null, border: null }],
  [
    "/DS(font: bold 'Times New Roman' 14pt; color:#ff0000;text-align:center)",
    { font: { family: 'times', bold: true }, fontSize: 14, color: [1, 0, 0], text: { align: 'center' } },
  ],
  [
    '/DS(color:#ff0000)/RC(<body style="color:#00ff00;font:Courier 9pt"><p><b>Un</b> mot</p></body>)',
    {
      color: [0, 1, 0],
      fontSize: 9,
      font: { family: 'courier' },
      runs: [{ text: 'Un', bold: true }, { text: ' mot' }],
    },
  ],
  ['/RC(<body><p><b>Vieux</b> mot</p></body>)', { contents: 'Un mot', runs: null }],
  [
    '/DA(/CoBO 0 Tf .5 g)',
    { font: { family: 'courier', bold: true, italic: true }, fontSize: 12, color: [0.5, 0.5, 0.5] },
  ],
  ['/Contents(Un texte qui ne tient pas dans son cadre)', { fixedWidth: true }],
  [
    '/IT/FreeTextCallout/CL[0 0 5 5 10 30]/LE/Diamond/RD[5 5 5 5]/BS<</W 2>>',
    { kind: 'callout', tip: [0, 0], knee: true, tipStyle: 'diamond', rect: [15, 25, 105, 55], width: 2, fill: null },
  ],
])('the look of a text box with %s', async (entries, look) => {
  const usual = ['/Contents(Un mot)', '/DA(0 0 1 rg /Helv 10 Tf)'].filter(
    entry => !entries.includes(entry.slice(0, 4)),
  );
  const absent = { fill: null, border: null, font: null, runs: null };
  expect({ ...absent, ...(await readOne(`/Subtype/FreeText${usual.join('')}${entries}`)) }).toMatchObject(look);
});

test('a stamp whose name no reader knows is a comment, drawn as its program did it', async () => {
  const look = '/AP<</N @look>>/CA 0.5/Rotate 90';
  const { comments, taken } = await read(
    {
      logo: `/Subtype/Stamp/Name/Logo${look}`,
      number: `/Subtype/Stamp/Name/#23aZ9${look}`,
      bare: `/Subtype/Stamp${look}`,
    },
    { look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f' },
  );
  expect(comments).toMatchObject(['Logo', '', ''].map(label => ({ kind: 'stamp', label, rotation: 0, opacity: 1 })));
  const [logo, inFile] = [comments[0] as Annotation, taken[0] as TakenComment];
  expect(keptLook({ ...translateAnnotation(logo, 5, -3), color: [0, 0, 1] }, inFile)).toEqual([1, 0, 0, 1, 5, -3]);
});

test('what has no comment stays where it is, and counts in the ranks', async () => {
  const { comments, taken } = await read(
    {
      hidden: '/Subtype/Text/F 2',
      unseen: '/Subtype/Text/F 32',
      logo: '/Subtype/Stamp/Name/Logo',
      flat: '/Subtype/Polygon/Vertices[1 2]',
      huge: `/Subtype/Square/RD[0 0 0 0]/Rect[0 0 1${'0'.repeat(400)} 9]`,
      fileless: '/Subtype/FileAttachment/FS<</F(a.txt)>>',
      shown: '/Subtype/Square/AP<</N @look>>',
      bare: '/Subtype/Square/AP<</N @empty>>',
    },
    {
      look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
      empty: '<</Subtype/Form/BBox[0 0 9 9]>> stream q 1 w Q',
    },
  );
  expect(taken.map(({ index, hasLook }) => [index, hasLook])).toEqual([
    [7, true],
    [8, false],
  ]);
  expect(comments).toEqual(taken.map(({ read }) => read));
  expect(comments.map(({ origin }) => origin)).toEqual([7, 8]);
});

test('both parts of a proposed replacement are comments; what was answered belongs to the new word', async () => {
  const { comments, taken } = readPageComments((await openPdf(replacement)).getPage(0), createBinaries());
  expect(comments).toMatchObject([
    { kind: 'caret', contents: 'neuf', author: 'Max', size: 20, replies: [{ contents: 'oui' }] },
    { kind: 'strikeout', contents: '', quads: [[20, 20, 92, 32]] },
  ]);
  expect(comments.map(annotationBounds)).toEqual([
    [86, 20, 102, 32].map(side => expect.closeTo(side)),
    [20, 20, 92, 32],
  ]);
  expect(taken).toMatchObject([{ thread: [2] }, { thread: [], partOf: 0 }]);
});

test('answers and states are those of the notes, at any depth and whoever wrote them', async () => {
  const state = (entries: string) => `/Subtype/Text/F 30/T(Max)${entries}`;
  const { comments, taken } = await read(
    {
      late: '/Subtype/Text/IRT @early/Contents(si)/M(D:20240103)',
      mark: '/Subtype/Highlight',
      early: '/Subtype/Text/IRT @mark/T(Anne)/Contents(non)/M(D:20240102000000Z)',
      rejected: state('/IRT @early/State(Rejected)/StateModel(Review)/M(D:20240105000000Z)'),
      // Some programs, and the editor of old, write a name.
      accepted: state('/IRT @mark/State/Accepted/M(D:20240104000000Z)'),
      ticked: state('/IRT @mark/State(Marked)/StateModel(Marked)/M(D:20240106)'),
      lost: '/Subtype/Text/IRT @gone/Contents(orphelin)',
      a: '/Subtype/Text/IRT @b/Contents(a)',
      b: '/Subtype/Text/IRT @a/Contents(b)',
    },
    { gone: 'null' },
  );
  expect(comments.map(({ contents }) => contents)).toEqual(['', 'orphelin', 'a']);
  expect(taken.map(({ thread }) => thread)).toEqual([[1, 3, 4, 5, 6], [], [9]]);
  expect(comments[0]).toMatchObject({
    replies: [
      { contents: 'non', author: 'Anne', created: '2024-01-02T00:00:00.000Z', origin: 3 },
      { contents: 'si', origin: 1 },
    ],
    review: { state: 'rejected', author: 'Max', modified: '2024-01-05T00:00:00.000Z' },
    history: [{ state: 'accepted' }, { state: 'rejected' }],
  });
});

test('a file is read when it is asked for', async () => {
  const specification = '/FS<</F(Juin.csv)/EF<</F @data>>>>';
  const { comments, binaries } = await read(
    { file: `/Subtype/FileAttachment/Name/PushPin${specification}` },
    { data: '<</Type/EmbeddedFile>> stream a;b' },
  );
  const [note] = comments as CommentOf<'note'>[];
  expect(note).toMatchObject({ icon: 'Paperclip', attachment: { name: 'Juin.csv', mime: 'text/csv', size: 3 } });
  expect(binaries.get(note?.attachment?.binary ?? '')).toEqual(new TextEncoder().encode('a;b'));
});

test('old private copies hold answers, states, pictures and the font themselves', async () => {
  const date = '2024-01-01T00:00:00.000Z';
  const common = { author: '', created: date, modified: date, contents: 'a', color: [1, 0, 0], opacity: 1 };
  const entries = (copy: object) =>
    `/C[1 0 0]/Contents(a)/M(D:20240101000000Z)/OPdfData${hexText(JSON.stringify({ ...common, ...copy }))}`;
  const stamp = {
    id: 's',
    kind: 'stamp',
    rect: [11, 21, 109, 59],
    rotation: 0,
    label: 'logo',
    replies: [{ id: 'r', author: 'Max', created: date, modified: date, contents: 'oui' }],
    review: { state: 'accepted', author: 'Max', modified: date },
  };
  const text = {
    id: 't',
    kind: 'freetext',
    rect: [11, 21, 109, 59],
    rotation: 0,
    fontSize: 9,
    font: { family: 'times' },
  };
  const { comments, binaries } = await read({
    stamp: `/Subtype/Stamp${entries({ ...stamp, image: { format: 'jpg', base64: 'YWJj' } })}`,
    text: `/Subtype/FreeText/DA(/Helv 9 Tf 1 0 0 rg)${entries({ ...text, fill: [1, 1, 0] })}`,
  });
  expect(comments).toMatchObject([stamp, { ...text, fill: [1, 1, 0] }]);
  const { image } = comments[0] as CommentOf<'stamp'>;
  expect(binaries.get(image?.binary ?? '')).toEqual(new TextEncoder().encode('abc'));
});

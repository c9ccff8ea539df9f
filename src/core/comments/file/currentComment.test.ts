import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { ALL_KINDS, box, common, discussed, line, note, picture, rect, text } from '../../../../test/fixtures/comments';
import { handmade } from '../../../../test/fixtures/handmade';
import { createBinaries } from '../../document/binaries';
import { annotations } from '../../pdf/annotations';
import { type LiteralDict, setEntries } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFPage } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { hexText, textString } from '../../pdf/textString';
import type { Annotation, CommentOf } from '../annotation';
import { readPageComments } from './readComments';

/** The page of a file that the editor has saved with this comment. */
async function saved(comment: Annotation, binaries = new Map<string, Uint8Array>()): Promise<PDFPage> {
  const { page, save } = await opened(handmade('A'));
  const { bytes } = await save([page(0, { annotations: [comment] })], {}, { binaries });
  return (await openPdf(bytes)).getPage(0);
}

function readFirst(page: PDFPage) {
  const binaries = createBinaries();
  const [comment] = readPageComments(page, binaries).comments;
  const { origin, ...rest } = comment ?? {};
  return { comment: rest as Annotation, binaries };
}

test.each(ALL_KINDS)('a saved $kind comes back as it was (%#)', async comment => {
  expect(readFirst(await saved(comment)).comment).toEqual(comment);
});

test('so do its answers and states, its picture and its file', async () => {
  const [reply] = discussed.replies ?? [];
  const { comment } = readFirst(await saved(discussed));
  expect(comment).toEqual({ ...discussed, replies: [{ ...reply, origin: 1 }] });

  const image = { format: 'png', binary: 'a' } as const;
  const stamp = readFirst(
    await saved({ ...common, kind: 'stamp', rect, rotation: 0, label: 'logo', image }, new Map([['a', picture]])),
  );
  expect(stamp.binaries.get((stamp.comment as CommentOf<'stamp'>).image?.binary ?? '')).toEqual(picture);

  const attachment = { name: 'Relevé été.csv', binary: 'a', mime: 'text/csv', size: 3, description: 'Juin' };
  const file = readFirst(await saved({ ...note, attachment }, new Map([['a', latin1Bytes('a;b')]])));
  const { binary, ...facts } = (file.comment as CommentOf<'note'>).attachment ?? { binary: '' };
  expect(facts).toEqual({ name: 'Relevé été.csv', mime: 'text/csv', size: 3, description: 'Juin' });
  expect(file.binaries.get(binary)).toEqual(latin1Bytes('a;b'));
});

/** As other programs do it: they leave the private copy alone, and often the date too. */
test.each<[string, Annotation, LiteralDict, object]>([
  [
    'text and author',
    note,
    { Contents: textString('Corrigé'), T: textString('Max') },
    { contents: 'Corrigé', author: 'Max' },
  ],
  ['place', box, { Rect: [59, 54, 161.123, 126.456] }, { rect: [60, 55, 160.123, 125.456] }],
  [
    'look',
    box,
    { C: [0, 0, 1], CA: 1, IC: undefined, BS: { W: 5 } },
    { color: [0, 0, 1], opacity: 1, fill: undefined, width: 5, dash: undefined },
  ],
  ['lock', note, { F: 132 }, { locked: true }],
  ['ends', { ...line, kind: 'line' }, { LE: ['None', 'OpenArrow'] }, { kind: 'arrow' }],
  [
    'letters',
    { ...text, kind: 'freetext', fill: [1, 1, 0.5] },
    { DA: textString('/TiRo 20 Tf 0 0 1 rg') },
    { font: { family: 'times' }, fontSize: 20, color: [0, 0, 1], fill: [1, 1, 0.5] },
  ],
  ['own size of its icon', note, { Rect: [34.3, 25.4, 52.3, 43.4] }, {}],
])('another program’s %s counts, and the rest of our copy too', async (_, comment, entries, changes) => {
  const page = await saved({ ...comment, marked: true });
  for (const { dict } of annotations(page)) setEntries(dict, entries);
  expect(readFirst(page).comment).toEqual({ ...comment, marked: true, ...changes });
});

test.each([
  '{',
  '[]',
  '{"id":"c"}',
  '{"id":"c","kind":"constructor","rect":[0,0,1,1]}',
  '{"id":"c","kind":"ink","strokes":[[[1]]]}',
])('with the private copy %s, the comment is what its entries say', async copy => {
  const page = await saved(box);
  for (const { dict } of annotations(page)) setEntries(dict, { OPdfData: hexText(copy) });
  expect(readFirst(page).comment).toMatchObject({
    contents: box.contents,
    kind: 'rectangle',
    fill: [0, 1, 0],
    dash: 'dash',
  });
});

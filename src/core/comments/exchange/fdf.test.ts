import { describe, expect, test } from 'vitest';
import { ALL_KINDS, common, discussed, note, picture, rect } from '../../../../test/fixtures/comments';
import { pdfReaders } from '../../../../test/pdfReaders';
import { createBinaries } from '../../document/binaries';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { Annotation } from '../annotation';
import { exportCommentsFdf } from './exportCommentsFdf';
import { exportCommentsText } from './exportCommentsText';
import { untouchedComment } from './fdfAnnotation';
import { importCommentsFdf } from './importCommentsFdf';

const page = (...annotations: Annotation[]) => ({ annotations });

/** Without what is new in each import. */
const plain = (comments: readonly Annotation[] = []) =>
  comments.map(({ id: _, replies, ...comment }) => ({
    ...comment,
    ...(replies && { replies: replies.map(({ id: _, ...reply }) => reply) }),
  }));

const fdf = (annots: string, objects: string) =>
  latin1Bytes(`%FDF-1.2\n1 0 obj<</FDF<</Annots[${annots}]>>>>endobj\n${objects}\ntrailer<</Root 1 0 R>>\n%%EOF`);

test('an FDF file gives back every kind of comment, with its answers and states, for its page', async () => {
  const pages = [page(discussed), page(), page(...ALL_KINDS)];
  const bytes = await exportCommentsFdf(pages, 'Été.pdf', createBinaries());
  const read = await importCommentsFdf(bytes, 3, createBinaries());
  expect(read).toMatchObject({ imported: ALL_KINDS.length + 1, ignored: 0 });
  expect(read).not.toHaveProperty('isIncomplete');
  expect(plain(read.byPage.get(0))).toEqual(plain([discussed]));
  expect(plain(read.byPage.get(2))).toEqual(plain(ALL_KINDS));
  const ids = [...read.byPage.values()].flat().map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);

  // Each brings what a save would write but for its look.
  const text = latin1(bytes);
  expect(text).toMatch(/^%FDF-1\.2\n.*\n1 0 obj\n<<\/FDF <<\/Annots \[2 0 R 3 0 R 4 0 R .*\] \/F <feff00c9/);
  expect(text).not.toMatch(/\/(AP|P|Font) /);
});

test('a comment that stands as the editor writes it needs no reading, one that another program has changed does', async () => {
  const three = ALL_KINDS.slice(0, 3).map((comment, index) => ({ ...comment, id: `c${index}` }));
  const answered = { ...discussed, id: 'c3' };
  const text = latin1(await exportCommentsFdf([page(...ALL_KINDS)], undefined, createBinaries()));
  const objects = Array.from(text.matchAll(/\d+ 0 obj\n<<\/Type \/Annot.*\nendobj\n/g), ([object]) =>
    latin1Bytes(object),
  );
  expect(plain(objects.flatMap(object => untouchedComment(object)?.comment ?? []))).toEqual(plain(ALL_KINDS));

  const mixed = latin1(await exportCommentsFdf([page(...three, answered, note)], undefined, createBinaries()));
  const second = mixed.indexOf('/CA 0.4', mixed.indexOf('\n3 0 obj'));
  const changed = latin1Bytes(`${mixed.slice(0, second)}/CA 0.7${mixed.slice(second + 7)}`);
  const read = await importCommentsFdf(changed, 1, createBinaries());
  const [first, repainted, third] = three;
  expect(plain(read.byPage.get(0))).toEqual(
    plain([first, { ...repainted, opacity: 0.7 }, third, answered, note] as Annotation[]),
  );
});

test('a comment without a date comes with that of its export', async () => {
  const bytes = await exportCommentsFdf([page({ ...note, created: '', modified: '' })], undefined, createBinaries());
  const [comment] = (await importCommentsFdf(bytes, 1, createBinaries())).byPage.get(0) ?? [];
  expect(Date.now() - Date.parse(comment?.created ?? '')).toBeLessThan(60_000);
});

test('pictures and files come along', async () => {
  const binaries = createBinaries();
  const image = { format: 'png', binary: binaries.keep(picture) } as const;
  const stamp: Annotation = { ...common, kind: 'stamp', rect, rotation: 0, label: 'logo', image };
  const attachment = { name: 'Relevé.csv', binary: binaries.keep(latin1Bytes('a;b')), mime: 'text/csv', size: 3 };
  const bytes = await exportCommentsFdf([page(stamp, { ...note, attachment })], undefined, binaries);

  const here = createBinaries();
  const [logo, file] = (await importCommentsFdf(bytes, 1, here)).byPage.get(0) ?? [];
  expect(logo?.kind === 'stamp' && here.get(logo.image?.binary ?? '')).toEqual(picture);
  expect(file?.kind === 'note' && here.get(file.attachment?.binary ?? '')).toEqual(latin1Bytes('a;b'));
});

test('a picture that no document could be saved with stays out', async () => {
  const copy = JSON.stringify({ ...common, kind: 'stamp', rect, image: { format: 'jpg' } }).replaceAll('\\', '\\\\');
  const stamp = `2 0 obj<</Subtype/Stamp/Rect[0 0 9 9]/OPdfData(${copy})/OPdfImage 3 0 R>>endobj`;
  const broken = '3 0 obj<</Subtype/Image/Filter/DCTDecode/Length 4>>stream\nnope\nendstream endobj';
  const read = await importCommentsFdf(fdf('2 0 R', `${stamp}\n${broken}`), 1, createBinaries());
  expect(read).toMatchObject({ imported: 0, ignored: 1, ignoredKinds: ['Stamp'] });
});

describe('of another program', () => {
  const mark = (entries: string) => `<</Type/Annot/F 4/T(Max)/M(D:20240506070809Z)${entries}>>`;

  test('a stamp that it alone can draw comes with a page that shows it', async () => {
    const look = '3 0 obj<</Subtype/Form/BBox[0 0 2 1]/Length 26>>stream\n1 0 0 rg 0 0 2 1 re f %ink\nendstream endobj';
    const stamp = mark('/Subtype/Stamp/Rect[100 50 140 70]/Name/Logo/AP<</N 3 0 R>>/P 9 0 R');
    const read = await importCommentsFdf(fdf('2 0 R', `2 0 obj${stamp}endobj\n${look}`), 1, createBinaries());
    const [comment] = read.byPage.get(0) ?? [];
    expect(comment).toMatchObject({ kind: 'stamp', rect: [100, 50, 140, 70], rotation: 0, author: 'Max' });
    const { width, greys } = pdfReaders(read.drawings?.get(comment?.id ?? '') ?? new Uint8Array()).picture(1);
    expect([width, greys.length / width, Number(greys[21 * width + 42]) < 128]).toEqual([84, 42, true]);
  });

  test('a file that can’t be read is missed', async () => {
    const file = '3 0 obj<</Length 4/Filter/FlateDecode/Params<</Size 9>>>>stream\nnope\nendstream endobj';
    const clip = mark('/Subtype/FileAttachment/Rect[0 0 9 9]/FS<</F(a.csv)/EF<</F 3 0 R>>>>');
    const read = await importCommentsFdf(fdf('2 0 R', `2 0 obj${clip}endobj\n${file}`), 1, createBinaries());
    expect(read).toMatchObject({ imported: 1, isIncomplete: true });
    expect(read.byPage.get(0)?.[0]).not.toHaveProperty('attachment');
  });

  test('what has no page is for the first, an answer names its comment, and each part of a proposal is a comment', async () => {
    const bytes = fdf(
      `2 0 R 3 0 R 4 0 R 5 0 R 6 0 R ${mark('/Subtype/Text/Rect[0 0 20 20]/Page 1/Contents(direct)')}`,
      [
        mark('/Subtype/Caret/Rect[10 10 18 16]/NM(c)/Contents(mot)/Subj(Insertion)'),
        mark('/Subtype/StrikeOut/Rect[20 10 60 20]/IRT(c)/RT/Group'),
        mark('/Subtype/Text/Rect[10 10 30 30]/IRT(c)/Contents(oui)'),
        mark('/Subtype/Stamp/Rect[10 10 30 30]/Name/Logo'),
        mark('/Subtype/Text/Rect[10 10 30 30]/Page 7'),
      ]
        .map((object, index) => `${index + 2} 0 obj${object}endobj`)
        .join('\n'),
    );
    const read = await importCommentsFdf(bytes, 2, createBinaries());
    expect(read).toMatchObject({ imported: 3, ignored: 2, outside: 1, ignoredKinds: ['Stamp'] });
    expect(read.byPage.get(0)).toMatchObject([
      { kind: 'caret', contents: 'mot', author: 'Max', size: 10, replies: [{ contents: 'oui' }] },
      { kind: 'strikeout', quads: [[20, 10, 60, 20]] },
    ]);
    expect(read.byPage.get(1)).toMatchObject([{ contents: 'direct' }]);
  });
});

test('of a file that is cut off, what is left comes, and that something is missing', async () => {
  const whole = await exportCommentsFdf([page(...ALL_KINDS)], undefined, createBinaries());
  const { imported, ignored, isIncomplete } = await importCommentsFdf(
    whole.subarray(0, whole.length / 2),
    1,
    createBinaries(),
  );
  expect([imported > 5, imported + ignored, isIncomplete]).toEqual([true, ALL_KINDS.length, true]);
});

test('of a damaged comment nothing comes, and that is told', async () => {
  const nested = `2 0 obj<</Subtype/Text/Rect[0 0 9 9]>>endobj 3 0 obj<</A ${'['.repeat(100_000)}`;
  const read = await importCommentsFdf(fdf('2 0 R 3 0 R', nested), 1, createBinaries());
  expect(read).toMatchObject({ imported: 1, ignored: 1, isIncomplete: true });
});

test.each([
  ['another kind of file', '<?xml version="1.0"?>', 'Fichier FDF attendu (en-tête %FDF absent).'],
  ['a file without objects', '%FDF-1.2\n', 'Ce fichier FDF est endommagé ou incomplet.'],
  ['a file without contents', '%FDF-1.2\n2 0 obj<</A 1>>endobj', 'Ce fichier FDF est endommagé ou incomplet.'],
])('%s is refused with a sentence', async (_, text, message) => {
  await expect(importCommentsFdf(latin1Bytes(text), 1, createBinaries())).rejects.toThrow(message);
});

test('as a text, each line of a comment is indented, and an answer is one line', () => {
  const [reply] = discussed.replies ?? [];
  const comment = {
    ...discussed,
    created: '2024-05-06T07:08:09',
    contents: 'Un\n\n  deux',
    replies: [{ ...reply, author: '', created: '2024-07-01T10:00:00', contents: 'Oui\nmais' }],
  } as Annotation;
  expect(exportCommentsText([page(), page(comment)], 'a.pdf').split('\r\n')).toEqual([
    '\ufeffCommentaires — a.pdf',
    '',
    'Page 2',
    '  • Rectangle — Zoé — 06/05/2024 07:08 [Accepté]',
    '      Un',
    '        deux',
    '      ↳ Anonyme (01/07/2024 10:00) : Oui mais',
    '',
    '',
  ]);
  expect(exportCommentsText([page()], 'a.pdf')).toBe(
    '\ufeffCommentaires — a.pdf\r\n\r\nAucun commentaire dans ce document.\r\n',
  );
});

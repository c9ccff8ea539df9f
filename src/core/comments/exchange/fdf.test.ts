import { describe, expect, test } from 'vitest';
import { ALL_KINDS, common, discussed, note, picture, rect } from '../../../../test/fixtures/comments';
import { createBinaries } from '../../document/binaries';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { Annotation } from '../annotation';
import { exportCommentsFdf } from './exportCommentsFdf';
import { exportCommentsText } from './exportCommentsText';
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

test('pictures and files come along, and a damaged picture stays out', async () => {
  const binaries = createBinaries();
  const stamp = (bytes: Uint8Array): Annotation => {
    const image = { format: 'png', binary: binaries.keep(bytes) } as const;
    return { ...common, kind: 'stamp', rect, rotation: 0, label: 'logo', image };
  };
  const attachment = { name: 'Relevé.csv', binary: binaries.keep(latin1Bytes('a;b')), mime: 'text/csv', size: 3 };
  const bytes = await exportCommentsFdf([page(stamp(picture), { ...note, attachment })], undefined, binaries);

  const here = createBinaries();
  const [image, file] = (await importCommentsFdf(bytes, 1, here)).byPage.get(0) ?? [];
  expect(image?.kind === 'stamp' && here.get(image.image?.binary ?? '')).toEqual(picture);
  expect(file?.kind === 'note' && here.get(file.attachment?.binary ?? '')).toEqual(latin1Bytes('a;b'));
});

describe('of another program', () => {
  const mark = (entries: string) => `<</Type/Annot/F 4/T(Max)/M(D:20240506070809Z)${entries}>>`;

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

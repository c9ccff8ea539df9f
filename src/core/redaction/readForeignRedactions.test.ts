import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { readForeignRedactions } from './readForeignRedactions';
import type { RedactionLook } from './zones';

async function marksOf(...entries: string[]) {
  const marks = Object.fromEntries(entries.map((text, rank) => [`m${rank}`, `<</Subtype/Redact${text}>>`]));
  const refs = Object.keys(marks).map(name => `@${name}`);
  const { doc } = await opened(handmade('A', { A: `/Annots[null ${refs.join(' ')}]`, ...marks }));
  return readForeignRedactions(doc.getPage(0));
}

test('a mark comes with its zones, its text and who has placed it', async () => {
  const quads = '/QuadPoints[0 9 20 9 0 0 20 0 0 20 30 20 0 11 30 11]';
  const origin = '/T( Léa )/Subj( )/M(D:20240506070809Z)';
  const marks = await marksOf(
    `/Rect[0 0 30 20]${quads}/OverlayText( L311-6\n 1° )${origin}`,
    '/Rect[0 0 30 0.4]',
    '/Rect[30 20 0 0]/QuadPoints[0 9 20 9 0 0 20 0 1 2 3 4]/Subj(RH)',
  );
  expect(marks).toEqual([
    {
      rects: [
        [0, 0, 20, 9],
        [0, 11, 30, 20],
      ],
      text: 'L311-6 1°',
      look: null,
      note: { author: 'Léa', created: '2024-05-06T07:08:09.000Z' },
      index: 1,
      annotationId: expect.stringMatching(/^\d+R$/),
    },
    expect.objectContaining({ rects: [[0, 0, 30, 20]], text: '', note: { author: '', created: '', subject: 'RH' } }),
  ]);
});

test.each<[string, RedactionLook]>([
  ['/IC[]', null],
  ['/IC[0.5]/Q 3', { fill: [0.5, 0.5, 0.5], align: 'left' }],
  ['/IC[0 0 0 1]/Q 1/Repeat true', { fill: [0, 0, 0], align: 'center', repeat: true }],
  ['/DA(0 g /Helv 0 Tf 1 0 0 rg)', { size: 0, textColor: [1, 0, 0] }],
  [
    '/DA(/TiBo 100 Tf 0 g)/Q 2',
    { font: { family: 'times', bold: true }, size: 72, textColor: [0, 0, 0], align: 'right' },
  ],
  ['/DA(/Arial,Black -5 Tf 0 1 1 0 k)', { font: { family: 'helvetica', bold: true }, textColor: [1, 0, 0] }],
])('%s', async (entries, look) => {
  expect((await marksOf(`/Rect[0 0 9 9]${entries}`))[0]?.look).toEqual(look);
});

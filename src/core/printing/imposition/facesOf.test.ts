import { describe, expect, test } from 'vitest';
import type { ImpositionOptions } from '../printLayout';
import type { FaceCell } from './cells';
import { facesOf } from './facesOf';
import { gridFor } from './grids';
import { signatureScheme } from './signatures';

const A4 = { sheet: 'A4' } as const;
const BOOKLET = { kind: 'booklet', ...A4 } as const;

/** "8 1" for a row; "3v" is upside down, "-" blank. */
function written(options: ImpositionOptions, pageCount: number) {
  const { columns, rows } = gridFor(options);
  return facesOf(options, pageCount, columns, rows).map(({ sheet, side, cells }) => {
    const cellTexts = cells.map(cell => (cell ? `${cell.page + 1}${cell.upsideDown ? 'v' : ''}` : '-'));
    const lines = Array.from({ length: rows }, (_, row) =>
      cellTexts.slice(row * columns, (row + 1) * columns).join(' '),
    );
    return `${sheet + 1} ${side}: ${lines.join(' / ')}`;
  });
}

test.each<[what: string, options: ImpositionOptions, pages: number, faces: string[]]>([
  [
    'a stapled booklet ends with its blank pages',
    BOOKLET,
    10,
    ['1 front: - 1', '1 back: 2 -', '2 front: 10 3', '2 back: 4 9', '3 front: 8 5', '3 back: 6 7'],
  ],
  [
    'gathered signatures',
    { ...BOOKLET, binding: 'perfect', sheetsPerSignature: 2 },
    10,
    ['1 front: 8 1', '1 back: 2 7', '2 front: 6 3', '2 back: 4 5', '3 front: - 9', '3 back: 10 -'],
  ],
  [
    'nested sheets that are folded twice',
    { ...BOOKLET, poses: 4, binding: 'saddle' },
    16,
    ['1 front: 13v 4v / 16 1', '1 back: 3v 14v / 2 15', '2 front: 9v 8v / 12 5', '2 back: 7v 10v / 6 11'],
  ],
  [
    'a sheet that is folded three times',
    { ...BOOKLET, poses: 8 },
    16,
    ['1 front: 5v 12v 9v 8v / 4 13 16 1', '1 back: 7v 10v 11v 6v / 2 15 14 3'],
  ],
  ['a booklet beside its back', { ...BOOKLET, bookletPrint: 'turn' }, 4, ['1 front: 4 1 2 3', '1 back: 4 1 2 3']],
  [
    'a booklet above its back',
    { ...BOOKLET, bookletPrint: 'tumble' },
    4,
    ['1 front: 4 1 / 3v 2v', '1 back: 4 1 / 3v 2v'],
  ],
  [
    'a booklet whose sheets are turned over at the top',
    { ...BOOKLET, bookletPrint: 'duplexTumble' },
    4,
    ['1 front: 4 1', '1 back: 3v 2v'],
  ],
  ['piles to cut', { kind: 'cutStack', ...A4 }, 8, ['1 front: 1 3 / 5 7', '2 front: 2 4 / 6 8']],
  [
    'piles with printed backs',
    { kind: 'cutStack', duplex: true, ...A4 },
    10,
    ['1 front: 1 5 / 9 -', '1 back: 6 2 / - 10', '2 front: 3 7 / - -', '2 back: 8 4 / - -'],
  ],
  [
    'both sides, all fronts first',
    { kind: 'nup', perSheet: 4, duplex: true, faceOrder: 'frontsFirstReversed', ...A4 },
    10,
    ['1 front: 1 2 / 3 4', '2 front: 9 10 / - -', '2 back: - - / - -', '1 back: 6 5 / 8 7'],
  ],
  [
    'repeated, front and back side by side',
    { kind: 'repeat', repeatMode: 'turn', ...A4 },
    3,
    ['1 front: 1 2 / 1 2', '1 back: 1 2 / 1 2', '2 front: 3 - / 3 -', '2 back: 3 - / 3 -'],
  ],
  [
    'repeated, the back below',
    { kind: 'repeat', repeatMode: 'tumble', ...A4 },
    2,
    ['1 front: 1 1 / 2v 2v', '1 back: 1 1 / 2v 2v'],
  ],
  [
    'repeated in one column, which front and back cannot share',
    { kind: 'repeat', repeatMode: 'turn', columns: 1, ...A4 },
    2,
    ['1 front: 1 / 1', '1 back: 2 / 2'],
  ],
  ['no pages at all', { kind: 'nup', ...A4 }, 0, ['1 front: - -']],
])('%s', (_, options, pages, faces) => {
  expect(written(options, pages)).toEqual(faces);
});

describe('folding', () => {
  test.each([2, 4, 8] as const)(
    'with %i pages a side, each leaf is a front and its own back, and all hang on the spine',
    poses => {
      const { columns } = gridFor({ ...BOOKLET, poses });
      const scheme = signatureScheme(poses);
      expect(scheme).toHaveLength(2 * poses);
      for (let leaf = 0; leaf < scheme.length; leaf += 2) {
        const [recto, verso] = scheme.slice(leaf, leaf + 2);
        expect(verso).toEqual({
          side: recto?.side === 'front' ? 'back' : 'front',
          row: recto?.row,
          column: columns - 1 - (recto?.column ?? 0),
          upsideDown: recto?.upsideDown,
          spine: -(recto?.spine ?? 0),
        });
        // The reader has the spine at the left of each right-hand page.
        expect(recto?.spine).toBe(recto?.upsideDown ? 1 : -1);
      }
    },
  );

  test('pages turned by a half turn keep the spine at its edge of the sheet', () => {
    const [, back] = facesOf({ ...BOOKLET, bookletPrint: 'duplexTumble' }, 4, 2, 1);
    expect(back?.cells).toEqual<(FaceCell | null)[]>([
      { page: 2, upsideDown: true, spine: 1 },
      { page: 1, upsideDown: true, spine: -1 },
    ]);
  });
});

test('a million columns are no reason to fill the memory', () => {
  expect(gridFor({ kind: 'repeat', columns: 1e6, rows: Number.NaN, ...A4 })).toEqual({ columns: 50, rows: 1 });
});

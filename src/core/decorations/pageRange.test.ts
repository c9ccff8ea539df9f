import { expect, test } from 'vitest';
import { endRange, firstPageOf, inRange, type PageRange } from './pageRange';

test.each<[PageRange, number[]]>([
  [{ from: 0, to: 0 }, [1, 2, 3, 4, 5]],
  [{ from: 2, to: 4 }, [2, 3, 4]],
  [{ from: 4, to: -1 }, [4, 5]],
  [{ from: 3, to: 2 }, []],
  [{ from: 1, to: 0, parity: 'even' }, [2, 4]],
  [{ from: 2, to: 0, parity: 'odd' }, [3, 5]],
  [{ from: 2, to: 2, parity: 'odd' }, []],
  [{ from: 5, to: 0, parity: 'even' }, []],
  [{ from: 4, to: 0, more: [{ from: 1, to: 2 }] }, [1, 2, 4, 5]],
  [{ from: 3, to: 3, parity: 'even', more: [{ from: 4, to: 0 }] }, [4]],
])('of five pages, %j takes %j', (range, pages) => {
  expect([1, 2, 3, 4, 5].filter(page => inRange(range, page))).toEqual(pages);
  expect(firstPageOf(range, 5)).toBe(pages[0] ?? null);
});

test.each<[PageRange, number, PageRange | null]>([
  [{ from: 0, to: 0, parity: 'odd' }, 3, { from: 0, to: 3, parity: 'odd' }],
  [
    {
      from: 1,
      to: 2,
      more: [
        { from: 4, to: 0 },
        { from: 9, to: 9 },
      ],
    },
    6,
    { from: 1, to: 2, more: [{ from: 4, to: 6 }] },
  ],
  [{ from: 5, to: 9, more: [{ from: 1, to: 1 }] }, 4, { from: 1, to: 1 }],
  [{ from: 0, to: 0 }, 0, null],
])('%j up to page %i is %j', (range, last, expected) => {
  expect(endRange(range, last)).toEqual(expected);
});

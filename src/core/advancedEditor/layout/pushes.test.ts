import { describe, expect, test } from 'vitest';
import { extentsAt, obstaclePushes, type ParagraphExtents, paragraphPushes } from './pushes';

interface Given extends Partial<ParagraphExtents> {
  low: number;
  high: number;
}

const pushesOf = (paragraphs: readonly Given[], limit?: number) => {
  const pushes = paragraphPushes(
    paragraphs.map(({ low, high, before = 0, after = 0, along = [0, 100], ...rest }, index) => ({
      key: String(index),
      along,
      perp: [low, high],
      before,
      after,
      ...rest,
    })),
    { limit },
  );
  return paragraphs.map((_, index) => pushes.get(String(index)) ?? 0);
};

const [A, B, C] = [
  { low: 700, high: 730 },
  { low: 660, high: 690 },
  { low: 530, high: 560 },
];

const LEFT = { along: [0, 100] as const, isText: true };
const RIGHT = { along: [120, 220] as const, isText: true };

describe('what stands below a text makes room for it', () => {
  test.each<[string, Given[], number[]]>([
    ['all of it, however far below', [{ ...A, after: 12 }, B, C], [0, 12, 12]],
    [
      'and its own space before is no part of that',
      [
        { ...A, after: 12 },
        { ...B, before: 6 },
      ],
      [0, 12],
    ],
    ['by as much as the text has grown', [{ ...A, grown: 28 }, B, C], [0, 28, 28]],
    [
      'also where their boxes share some height',
      [
        { ...A, grown: 28 },
        { low: 676, high: 704 },
      ],
      [0, 28],
    ],
    ['and comes up where it has become shorter', [{ ...A, grown: -14 }, B, C], [0, -14, -14]],
    ['or is gone', [{ ...A, isGone: true }, B, C], [0, -40, -40]],
    [
      'an amount as the item beside it, which alone stands below',
      [{ ...A, grown: 14 }, B, { ...B, along: [300, 340] }, { ...C, along: [300, 340] }],
      [0, 14, 14, 14],
    ],
    [
      'what ends a line of several pieces as the longest of them',
      [{ ...A, grown: 14 }, { low: 686, high: 730, along: [110, 200] }, B],
      [0, 0, 0],
    ],
    [
      'what flows around a table and goes on below it, but not the text that is only beside it',
      [
        { low: 640, high: 730, along: [100, 200], grown: 14 },
        { low: 680, high: 728, along: [0, 90] },
        { low: 600, high: 670, along: [0, 200] },
        { ...C, along: [0, 200] },
      ],
      [0, 0, 14, 14],
    ],
    [
      'but not what stands in another column of text',
      [
        { ...A, ...LEFT, grown: 14 },
        { ...B, ...LEFT },
        { low: 650, high: 730, ...RIGHT },
        { ...C, ...RIGHT },
      ],
      [0, 14, 0, 0],
    ],
    [
      'nor what comes after the columns, as long as the other one is longer',
      [
        { ...A, ...LEFT, grown: 14 },
        { low: 650, high: 730, ...RIGHT },
        { ...C, along: [0, 220] },
      ],
      [0, 0, 0],
    ],
  ])('%s', (_, paragraphs, pushes) => expect(pushesOf(paragraphs)).toEqual(pushes));

  test('a large gap gives way before anything leaves its page', () => {
    const date = { low: 60, high: 72 };
    expect(pushesOf([{ ...A, grown: 28 }, B, date], 50)).toEqual([0, 28, 10]);
    expect(pushesOf([{ ...A, grown: 28 }, B, date], 20)).toEqual([0, 28, 28]);
  });
});

describe('what is put on a page', () => {
  const text = [A, B, C].map(({ low, high }, index) => ({
    key: String(index),
    along: [0, 100] as const,
    perp: [low, high] as const,
    drop: 0,
  }));
  test.each<[string, readonly [number, number, number, number], number[]]>([
    ['moves the text that begins below its top, all together', [0, 650, 100, 695], [0, 44, 44]],
    ['moves nothing in white space', [0, 600, 100, 650], [0, 0, 0]],
    ['moves nothing beside it', [150, 650, 200, 695], [0, 0, 0]],
  ])('%s', (_, rect, pushes) => {
    const found = obstaclePushes(text, [extentsAt(rect, 0)]);
    expect(text.map(({ key }) => found.get(key) ?? 0)).toEqual(pushes);
  });
});

test('what stands under a paragraph that an obstacle pushes goes down with it, and another column stays', () => {
  const text = [
    { key: 'wide', along: [0, 300] as const, perp: [660, 690] as const, drop: 0 },
    { key: 'right', along: [200, 300] as const, perp: [600, 630] as const, drop: 0 },
    { key: 'column', along: [320, 500] as const, perp: [600, 630] as const, drop: 0 },
  ];
  const found = obstaclePushes(text, [extentsAt([0, 680, 100, 700], 0)]);
  expect([...found]).toEqual([
    ['wide', 14],
    ['right', 14],
  ]);
});

import { describe, expect, test } from 'vitest';
import { joinPieces } from './linePieces';
import { extentsAt, obstaclePushes, paragraphPushes } from './pushes';

interface Given {
  low: number;
  high: number;
  before?: number;
  after?: number;
  grown?: number;
  along?: readonly [number, number];
}

const pushesOf = (...paragraphs: Given[]) => {
  const pushes = paragraphPushes(
    paragraphs.map(({ low, high, before = 0, after = 0, along = [0, 100], ...rest }, index) => ({
      key: String(index),
      along,
      perp: [low, high],
      before,
      after,
      ...rest,
    })),
  );
  return paragraphs.map((_, index) => pushes.get(String(index)) ?? 0);
};

const [A, B, C] = [
  { low: 700, high: 730 },
  { low: 660, high: 690 },
  { low: 530, high: 560 },
];

describe('paragraphs push those below', () => {
  test.each<[string, Given[], number[]]>([
    ['with the space after them, but not what stands apart', [{ ...A, after: 12 }, B, C], [0, 12, 0]],
    [
      'whose own space before is no part of it',
      [
        { ...A, after: 12 },
        { ...B, before: 6 },
      ],
      [0, 12],
    ],
    [
      'with all spaces that stand above',
      [
        { ...A, after: 12 },
        { ...B, after: 12 },
        { low: 620, high: 650 },
      ],
      [0, 12, 24],
    ],
    ['by as much as their text has grown', [{ ...A, grown: 28 }, B, { low: 620, high: 650 }], [0, 28, 28]],
    [
      'also where their boxes share some height',
      [
        { ...A, grown: 28 },
        { low: 676, high: 704 },
      ],
      [0, 28],
    ],
    ['unless there is room for that', [{ ...A, grown: 28 }, C], [0, 0]],
    ['but no name comes nearer to what is signed', [{ ...A, grown: 28 }, B, { low: 590, high: 602 }], [0, 28, 28]],
    [
      'not beside them',
      [
        { ...A, after: 12 },
        { ...B, along: [98, 200] },
      ],
      [0, 0],
    ],
  ])('%s', (_, paragraphs, pushes) => expect(pushesOf(...paragraphs)).toEqual(pushes));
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

test('pieces of one line stand for one paragraph, but not what is in another column or line', () => {
  const piece = (key: string, from: number, to: number, low: number, isLine = true) => ({
    key,
    along: [from, to] as const,
    perp: [low, low + 12] as const,
    before: 0,
    after: 0,
    isLine,
  });
  const { joined, keys } = joinPieces([
    piece('b', 105, 150, 702),
    piece('a', 50, 100, 700),
    piece('below', 50, 100, 688),
    piece('column', 170, 300, 700),
    piece('text', 152, 300, 700, false),
  ]);
  expect([...keys.values()]).toEqual(['a', 'a', 'below', 'column', 'text']);
  expect(joined.find(({ key }) => key === 'a')).toMatchObject({ along: [50, 150], perp: [700, 714] });
});

import { expect, test } from 'vitest';
import { decodeFax } from '../images/fax/decodeFax';
import { separatePage } from './separatePage';

type Color = readonly [red: number, green: number, blue: number];

const [WIDTH, HEIGHT] = [720, 480];
const WHITE: Color = [250, 248, 244];
const BLACK: Color = [30, 30, 32];
const RED: Color = [200, 40, 50];
const BLUE: Color = [40, 60, 160];
const PENCIL: Color = [168, 168, 170];

/** A scanned page. Strokes have blurred edges and are laid over each other as inks are. */
function scan(paper = WHITE) {
  const pixels = new Uint8Array(4 * WIDTH * HEIGHT).fill(255);
  for (let at = 0; at < pixels.length; at += 4) pixels.set(paper, at);
  function fill(x: number, y: number, width: number, height: number, colorAt: (x: number, y: number) => Color) {
    for (let row = y; row < y + height; row++)
      for (let column = x; column < x + width; column++)
        for (const [part, value] of colorAt(column, row).entries()) {
          const at = 4 * (row * WIDTH + column) + part;
          pixels[at] = Math.min(pixels[at] as number, value);
        }
  }
  const stroke = (x: number, y: number, width: number, height: number, color: Color) => {
    const edge = color.map((value, part) => (value + (paper[part] as number)) / 2) as unknown as Color;
    fill(x - 1, y - 1, width + 2, height + 2, () => edge);
    fill(x, y, width, height, () => color);
  };
  /** Lines of text: broad and thin strokes. */
  function write(y: number) {
    for (let x = 40; x < 680; x += 14) {
      stroke(x, y, 4, 22, BLACK);
      stroke(x + 6, y + 10, 6, 1, BLACK);
    }
  }
  return { fill, stroke, write, page: { width: WIDTH, height: HEIGHT, pixels } };
}

const nameOf = (color: readonly number[]) => {
  const [red = 0, green = 0, blue = 0] = color.map(part => part * 255);
  if (red > blue + 60) return 'red';
  if (blue > red + 60) return 'blue';
  return green < 90 ? 'black' : 'gray';
};

/** The inks by their names, and which of them lies at a place. */
function separated({ page }: ReturnType<typeof scan>, mayDrop = true) {
  const { inks, background } = separatePage(page, 1 / 3, mayDrop);
  const rowBytes = WIDTH / 8;
  const masks = inks.map(({ color, data, isFax }) => ({
    name: nameOf(color),
    rows: isFax ? decodeFax(data, 'group4', false, WIDTH, HEIGHT) : data,
  }));
  const inkAt = (x: number, y: number) =>
    masks
      .filter(({ rows }) => (rows[y * rowBytes + (x >> 3)] as number) & (0x80 >> (x & 7)))
      .map(({ name }) => name)
      .join();
  return { names: masks.map(({ name }) => name).sort(), inkAt, background };
}

test('each ink has its mask, also where they cross, and nothing is left for the background', () => {
  const scanned = scan();
  scanned.write(60);
  scanned.write(100);
  scanned.stroke(300, 40, 8, 140, RED);
  scanned.stroke(60, 300, 300, 5, BLUE);
  scanned.stroke(420, 320, 240, 4, PENCIL);
  scanned.stroke(420, 402, 240, 4, BLACK);
  scanned.stroke(602, 360, 4, 80, PENCIL);
  const { names, inkAt, background } = separated(scanned);
  expect([...new Set(names)]).toEqual(['black', 'blue', 'gray', 'red']);
  expect(inkAt(42, 70)).toBe('black');
  // The thin stroke of a letter belongs to it.
  expect(inkAt(49, 70)).toBe('black');
  expect(inkAt(304, 160)).toBe('red');
  expect([inkAt(302, 76), inkAt(307, 76)]).toEqual(['red', 'black']);
  expect(inkAt(100, 302)).toBe('blue');
  expect(inkAt(500, 322)).toBe('gray');
  expect([397, 404, 411].map(y => inkAt(604, y))).toEqual(['gray', 'black', 'gray']);
  expect(inkAt(500, 440)).toBe('');
  expect(background).toBeUndefined();
});

const colorAt = (background: ReturnType<typeof separated>['background'], x: number, y: number) => {
  if (!background || !('pixels' in background)) throw new Error('there is no background');
  const at = 4 * (Math.floor(y / 3) * background.width + Math.floor(x / 3));
  return [...background.pixels.subarray(at, at + 3)];
};

test('a picture stays whole in the background, from which the text is gone', () => {
  const scanned = scan();
  scanned.write(60);
  const shade = (x: number, y: number): Color => [
    120 + 60 * Math.sin(x / 9),
    110 + 50 * Math.sin(y / 7),
    100 + 40 * Math.sin((x + y) / 11),
  ];
  scanned.fill(200, 200, 320, 220, shade);
  const { inkAt, background } = separated(scanned);
  expect(inkAt(42, 70)).toBe('black');
  expect(colorAt(background, 42, 70)).toEqual(WHITE.map(part => expect.closeTo(part, -1)));
  const places = Array.from(
    { length: 100 },
    (_, at) => [220 + 28 * (at % 10), 220 + 18 * Math.floor(at / 10)] as const,
  );
  expect(places.filter(([x, y]) => inkAt(x, y))).toEqual([]);
  expect(colorAt(background, 361, 310)).toEqual(shade(361, 310).map(part => expect.closeTo(part, -1.3)));
});

test('a dark area with light letters stays whole, though only a part of it becomes ink', () => {
  const scanned = scan();
  const isLetter = (x: number, y: number) => y > 240 && y < 264 && x > 200 && x < 420 && x % 16 < 6;
  scanned.fill(60, 160, 600, 200, (x, y) => (isLetter(x, y) ? WHITE : BLUE));
  const { inkAt, background } = separated(scanned);
  const isBlue = (x: number, y: number) => inkAt(x, y) === 'blue' || (colorAt(background, x, y)[0] as number) < 100;
  const wrong: string[] = [];
  for (let y = 166; y < 354; y++)
    for (let x = 66; x < 654; x++) if (isBlue(x, y) === isLetter(x, y)) wrong.push(`${x},${y}`);
  expect(wrong).toEqual([]);
});

test('marked text stays sharp, and its mark a part of the background', () => {
  const scanned = scan();
  scanned.write(60);
  scanned.write(100);
  const green: Color = [166, 246, 162];
  scanned.fill(202, 84, 300, 58, () => green);
  const { names, inkAt, background } = separated(scanned);
  expect([names, inkAt(210, 105)]).toEqual([['black'], 'black']);
  expect(colorAt(background, 350, 132)).toEqual(green.map(part => expect.closeTo(part, -1)));
});

test('what is too pale for an ink keeps the background', () => {
  const scanned = scan();
  scanned.write(60);
  scanned.stroke(420, 320, 240, 4, [222, 220, 216]);
  const { background } = separated(scanned);
  expect(colorAt(background, 500, 322)[0]).toBeLessThan(235);
});

test('a background of one colour is told by that alone, unless it is wanted as it is', () => {
  const yellow: Color = [250, 232, 130];
  const scanned = scan(yellow);
  scanned.write(60);
  expect(separated(scanned).background).toEqual(yellow.map(part => expect.closeTo(part / 255, 2)));
  expect(colorAt(separated(scanned, false).background, 42, 70)).toEqual(yellow);
});

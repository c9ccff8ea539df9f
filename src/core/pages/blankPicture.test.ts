import { expect, test } from 'vitest';
import type { Pixels } from '../viewer/pixels/pixels';
import { isBlankPicture } from './blankPicture';

// An A4 page at 100 points an inch.
const [WIDTH, HEIGHT, PER_MM] = [827, 1169, 100 / 25.4];

/** Draws on grey paper, darker towards the right, with a scanner's noise. Places are millimetres. */
function scan(draw: (dot: (x: number, y: number, size: number, tone: number) => void) => void) {
  const pixels: Pixels = new Uint8ClampedArray(4 * WIDTH * HEIGHT);
  for (let point = 0; point < WIDTH * HEIGHT; point++) {
    const noise = ((point * 7919) % 13) - 6;
    const speck = point % 9973 === 0 ? 120 : 0;
    pixels.fill(245 - (25 * (point % WIDTH)) / WIDTH + noise - speck, 4 * point, 4 * point + 3);
    pixels[4 * point + 3] = 255;
  }
  draw((x, y, size, tone) => {
    const radius = (size / 2) * PER_MM;
    for (let row = Math.round(y * PER_MM - radius); row <= y * PER_MM + radius; row++) {
      for (let column = Math.round(x * PER_MM - radius); column <= x * PER_MM + radius; column++) {
        if (row < 0 || column < 0 || row >= HEIGHT || column >= WIDTH) continue;
        if (Math.hypot(column - x * PER_MM, row - y * PER_MM) > radius + 0.5) continue;
        pixels.fill(tone, 4 * (row * WIDTH + column), 4 * (row * WIDTH + column) + 3);
      }
    }
  });
  return pixels;
}

type Dot = (x: number, y: number, size: number, tone: number) => void;

/** Small waves, as handwriting has them. */
const write = (dot: Dot, tone: number, left: number, length: number) => {
  for (let x = 0; x < length; x += 0.2) dot(left + x, 220 + 2 * Math.sin(2 * x), 0.3, tone);
};
const ring = (dot: Dot, x: number, y: number, turn: number) => {
  for (let angle = 0; angle < turn; angle += 0.05) dot(x + 3 * Math.cos(angle), y + 3 * Math.sin(angle), 0.3, 170);
};

test.each<[string, boolean, (dot: Dot) => void]>([
  ['nothing but noise and specks', true, () => {}],
  ['a faint pencilled line', false, dot => write(dot, 195, 120, 40)],
  ['a single pencilled letter', false, dot => write(dot, 180, 150, 4)],
  ['a dark picture', false, dot => dot(100, 150, 60, 90)],
  [
    'punched holes, one of them only a shadow',
    true,
    dot => {
      dot(12, 100, 6, 40);
      ring(dot, 13, 188.5, 4);
    },
  ],
  [
    'punched holes for four rings, seen as shadows',
    true,
    dot => {
      for (const y of [28.5, 108.5, 188.5, 268.5]) ring(dot, 12, y, 4);
    },
  ],
  ['a short page number on its side, in a corner', false, dot => ring(dot, 196, 270, 2)],
  ['a ring drawn elsewhere', false, dot => ring(dot, 100, 60, 4)],
  [
    'dark edges, and the line that dust draws',
    true,
    dot => {
      for (let y = 0; y < 300; y += 0.2) {
        dot(0, y, 8, 30);
        dot(70, y, 0.3, 120);
      }
    },
  ],
  [
    'a frame around the page',
    false,
    dot => {
      for (let y = 15; y < 280; y++) for (const x of [15, 195]) dot(x, y, 1.2, 60);
    },
  ],
])('a page with %s: blank is %s', (_, blank, draw) => {
  expect(isBlankPicture(scan(draw), WIDTH, HEIGHT, PER_MM)).toBe(blank);
});

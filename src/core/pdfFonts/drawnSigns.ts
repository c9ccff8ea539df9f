// Fonts of signs that every reader has of its own: here some of their signs are drawn, for files that may not rely on that.
import { deleteEntries, entriesOf, nameAt, setEntries } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { drawnFont } from './drawnFont';
import { simpleFontGlyphNames } from './encodings';
import { readFont } from './readFont';

/**
 * Anchored at both ends, so a name with a subset prefix or a style suffix doesn't match, and
 * neither does the empty string that stands for a missing BaseFont.
 */
const SIGN_FONT = /^(?:Symbol|ZapfDingbats)$/;
export const isSignFont = (font: PDFDict) => SIGN_FONT.test(nameAt(font, 'BaseFont') ?? '');

/**
 * The first point gets `m` and the others `l`; `f` closes the outline by itself, so the first
 * point isn't repeated. `polygon([858, 0], [447, 705], [35, 0])` gives "858 0 m 447 705 l 35 0 l
 * f".
 */
const polygon = (...points: readonly (readonly [number, number])[]) =>
  `${points.map(([x, y], index) => `${x} ${y} ${index ? 'l' : 'm'}`).join(' ')} f`;

/**
 * Four Bézier curves, one for each quarter, run counterclockwise from the rightmost point back to
 * it. The line breaks in the result are mere white space to a content stream.
 */
function disc(x: number, y: number, radius: number) {
  const [left, bottom, right, top] = [x - radius, y - radius, x + radius, y + radius];
  // How far the control points lie from the ends of a quarter for it to look round: a radius of
  // 360 gives 198.8, rounded to 199.
  const handle = Math.round(radius * 0.5523);
  return `${right} ${y} m
    ${right} ${y + handle} ${x + handle} ${top} ${x} ${top} c ${x - handle} ${top} ${left} ${y + handle} ${left} ${y} c
    ${left} ${y - handle} ${x - handle} ${bottom} ${x} ${bottom} c
    ${x + handle} ${bottom} ${right} ${y - handle} ${right} ${y} c f`;
}

/** By the names of both fonts, in thousandths of the text size. */
const SHAPES: Readonly<Record<string, string>> = {
  space: '',
  bullet: disc(230, 337, 181),
  // ✓ ✔
  a19: `721 704 m 600 704 560 665 500 590 c 410 475 310 335 231 202 c 212 165 200 165 186 197 c 157 268 l
    148 288 140 288 120 287 c 85 280 34 250 34 222 c 36 170 70 70 106 5 c 115 -13 125 -14 161 -14 c
    211 -14 223 -10 234 10 c 360 245 520 500 721 689 c f`,
  a20: `172 486 m 120 486 90 460 57 414 c 37 388 36 345 36 308 c 37 260 54 160 56 105 c 58 45 135 -13 193 -13 c
    225 -13 290 50 333 90 c 520 262 640 385 784 555 c 811 585 l 811 681 l 811 712 775 715 738 690 c
    640 614 530 497 444 412 c 400 368 345 317 298 273 c 270 248 245 262 239 304 c 230 360 218 415 218 444 c
    218 471 201 486 172 486 c f`,
  // ✕ ✖ ✘
  a21: polygon(
    ...([
      [727, 633],
      [668, 692],
      [381, 404],
      [94, 692],
      [35, 633],
      [323, 347],
    ] as const),
    ...([
      [35, 59],
      [94, 0],
      [381, 289],
      [668, 0],
      [727, 59],
      [439, 347],
    ] as const),
  ),
  a22: polygon(
    ...([
      [727, 518],
      [553, 692],
      [381, 518],
      [209, 692],
      [35, 518],
      [209, 347],
    ] as const),
    ...([
      [35, 174],
      [209, 0],
      [381, 174],
      [553, 0],
      [727, 174],
      [553, 347],
    ] as const),
  ),
  a24: `411 345 m 480 430 550 510 635 593 c 640 620 l 590 665 l 560 703 l 545 700 l 460 617 390 545 323 469 c
    280 527 240 590 202 652 c 180 672 162 660 156 630 c 145 622 l 122 640 l 85 596 l 105 510 150 420 202 334 c
    140 262 85 205 37 135 c 50 100 l 41 66 l 75 18 l 101 26 l 122 -14 l 135 -14 l 180 53 230 120 288 192 c
    325 130 360 80 405 40 c 420 42 435 60 450 73 c 478 56 l 506 84 l 555 130 l 558 162 l 500 228 455 290 411 345 c f`,
  // ★ ● ■ ▲ ▼ ◆
  a35: polygon(
    ...([
      [409, 705],
      [322, 437],
      [35, 437],
      [269, 263],
      [179, -14],
    ] as const),
    ...([
      [409, 157],
      [640, -14],
      [551, 263],
      [782, 437],
      [494, 437],
    ] as const),
  ),
  a71: disc(396, 346, 360),
  a73: '35 0 691 692 re f',
  a76: polygon([858, 0], [447, 705], [35, 0]),
  a77: polygon([858, 692], [35, 692], [447, -14]),
  a78: polygon([395, -14], [754, 346], [395, 705], [35, 346]),
};

/** Whether the font then draws these codes by itself, as before. One with a sign that isn't drawn here stays as it is. */
export function drawItself(font: PDFDict, codes: Iterable<number>): boolean {
  if (!isSignFont(font)) return false;
  const { context } = font;
  // Kept now, as are the names and the decoder below, because the entries they are read from are
  // deleted before the new ones are set.
  const BaseFont = nameAt(font, 'BaseFont') ?? '';
  const names = simpleFontGlyphNames(font);
  // Some writers give these fonts the encoding of letters, which readers pass over.
  const ownNames = simpleFontGlyphNames(context.obj({ BaseFont }) as PDFDict);
  const { decode } = readFont(font);
  const letters = Array.from(codes, code => {
    // The font's declared name wins, then its built-in one: under WinAnsiEncoding, code 51 of
    // ZapfDingbats is "three", which has no shape, so "a19" is taken. The test is against
    // undefined because the shape of a space is an empty string, yet counts as drawn.
    const name = [names[code], ownNames[code]].find(name => SHAPES[name ?? ''] !== undefined) ?? '';
    // The widths come from the old font, so the text after each sign stays in place.
    const { width = 0, unicode: text = '' } = decode(Uint8Array.of(code))[0] ?? {};
    return { code, name, width, text, shape: SHAPES[name] ?? '' };
  });
  // Nothing has been written yet, so a refusal leaves the font intact. Without any letter,
  // `drawnFont` would get infinite first and last codes.
  if (letters.length === 0 || letters.some(({ name }) => !name)) return false;
  // The dictionary itself is refilled, so whatever refers to it gets the drawn font. The new
  // entries have no BaseFont: a second call returns false at the first check.
  deleteEntries(font, ...entriesOf(font).map(([key]) => key));
  setEntries(font, drawnFont(context, letters, BaseFont));
  return true;
}

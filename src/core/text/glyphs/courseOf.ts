import type { Matrix, Point } from '../../geometry/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import type { FragmentStyle } from '../pageText';
import type { GraphicsState } from './walk';

/** Where text runs, and how large it is seen. */
export type TextCourse = Pick<FragmentStyle, 'u' | 'n' | 'sx' | 'fs'>;

/** `matrix` leads from text space to page space. */
export function courseOf(
  { size, tz }: Pick<GraphicsState, 'size' | 'tz'>,
  font: Pick<FontInfo, 'vertical' | 'type3' | 'em'>,
  [a, b, c, d]: Matrix,
): TextCourse {
  // A negative size or scale turns the glyphs over, often to undo a matrix that does the same.
  const rightwards = signOf(size * tz);
  const upwards = signOf(size);
  const [x, y, forwards] = font.vertical ? [c, d, -upwards] : [a, b, rightwards];
  const length = Math.hypot(x, y);
  const sx = forwards * (length || 1);
  const u: Point = length ? [x / sx + 0, y / sx + 0] : [1, 0];
  const side = font.vertical ? rightwards * (u[0] * b - u[1] * a) : upwards * (u[0] * d - u[1] * c);
  // Under a Type 3 font a mirroring matrix only undoes that of the font, whose bitmaps count their rows downwards.
  const n: Point = side < 0 && !font.type3 ? [u[1], 0 - u[0]] : [0 - u[1], u[0]];
  return { u, n, sx, fs: Math.abs(size * font.em) * (Math.hypot(c, d) || 1) };
}

const signOf = (value: number) => (value < 0 ? -1 : 1);

import type { StandardFonts } from '../../../pdf/pdflib';
import type { SystemFontFace } from '../../../systemFonts/systemFonts';
import type { FragmentStyle } from '../../pageText';

/** A font of the page by its name there, or one that it gets. */
export type PenFont = { key: string } | { face: SystemFontFace } | { standard: StandardFonts };

/** How glyphs are drawn. */
export interface Pen
  extends Pick<FragmentStyle, 'size' | 'tc' | 'tz' | 'ts' | 'tr' | 'linear' | 'sx'>,
    Pick<FragmentStyle, 'shadows'> {
  font: PenFont;
  /** The operations that set the colour, such as "0 g". */
  fill: string;
  /** For letters with an outline, in points: without it, that of the old text. */
  outline?: { color: string; width: number };
  /** The horizontal scale as a factor; 1 in vertical writing. */
  th: number;
  /** The glyphs stand upright in a column: each needs its own place. */
  upright?: boolean;
}

/** Glyphs shown together. */
export interface Mark {
  /** Along the line, and above its baseline. */
  along: number;
  above: number;
  pen: Pen;
  /** The string for a font of the page, or the text for another one. */
  shown: Uint8Array | string;
  /** Where the pen stands afterwards, seen from where it was. */
  advance: number;
}

/** Writes as the old text does. Word spacing is told by the places of the glyphs. */
export function penOf({ fontKey, font, size, tc, tz, ts, tr, apart, fill, linear, sx, shadows }: FragmentStyle): Pen {
  // Numbers have four decimals: under a small matrix, a large font would lose its exact size.
  const scale = Math.hypot(linear[2], linear[3]) || 1;
  const [a, b, c, d] = linear;
  const th = font.vertical ? 1 : tz / 100;
  return {
    font: { key: fontKey },
    size: size * scale,
    tc: (tc + apart / (th * sx || 1)) * scale,
    tz,
    ts: ts * scale,
    tr,
    fill: fill.ops,
    linear: [a / scale, b / scale, c / scale, d / scale],
    sx: sx / scale,
    th,
    shadows,
  };
}

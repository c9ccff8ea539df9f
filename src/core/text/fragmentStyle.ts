import { dot } from '../geometry/geometry';
import { withoutSubsetTag } from '../pdfFonts/fontNames';
import type { FragmentStyle, TextCell } from './pageText';

type Directed = Pick<FragmentStyle, 'u'>;
export const sameDirection = (a: Directed, b: Directed) => Math.abs(dot(a.u, b.u) - 1) < 0.001;

/** By its font, or by being drawn several times. */
export const isBold = (style: FragmentStyle) => style.font.bold || Boolean(style.shadows?.length);

/** Mode 3 draws nothing, as for the recognised text of a scan; from 7 on the text only clips. */
export const isVisible = (style: FragmentStyle) => style.tr !== 3 && style.tr < 7;

/** What the lines of a paragraph have in common. A file may have parts of a font under several keys. */
export const styleSignature = ({ font, fontKey, fs }: FragmentStyle) =>
  `${withoutSubsetTag(font.baseFont) || fontKey}|${Math.round(fs * 10)}`;

/** The style that most glyphs look like among one cell or more; of equals, the first. */
export function dominantStyle(cells: readonly TextCell[]): FragmentStyle {
  const counts = new Map<FragmentStyle, number>();
  // Cells of one style follow each other: they are counted together.
  for (let at = 0; at < cells.length; ) {
    const { style } = (cells[at] as TextCell).run;
    let count = counts.get(style) ?? 0;
    for (; at < cells.length && cells[at]?.run.style === style; at++) if (cells[at]?.glyph) count++;
    counts.set(style, count);
  }
  if (counts.size === 1) return counts.keys().next().value as FragmentStyle;
  // Some programs have an operation for each letter, and so a style.
  const looks = new Map<string, { style: FragmentStyle; count: number }>();
  for (const [style, count] of counts) {
    const look = `${styleSignature(style)} ${style.fill.ops} ${style.tr}`;
    const known = looks.get(look);
    if (known) known.count += count;
    else looks.set(look, { style, count });
  }
  return [...looks.values()].reduce((most, look) => (look.count > most.count ? look : most)).style;
}

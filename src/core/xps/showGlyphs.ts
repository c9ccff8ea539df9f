import type { PlacedGlyph } from './glyphRun';
import { exactly } from './writePath';

/** In thousandths of an em. Nearly each glyph of an Office document is so far from where the font would have it. */
const UNSEEN = 3;

/** Where a run of glyphs begins, in the space of the page, and how they stand. */
interface RunPlace {
  x: number;
  y: number;
  size: number;
  /** How far a glyph leans to the right for its height. */
  slant: number;
  /** The glyphs lie on their back, one after the other, in a font for text that runs downwards. */
  isSideways: boolean;
}

interface RunFont {
  /** In thousandths of an em. */
  advanceOf(glyph: number): number;
  /** As operators write it. */
  codeOf(glyph: PlacedGlyph): string;
}

/** Text operators for glyphs in their order on the page. */
export function showGlyphs(glyphs: readonly PlacedGlyph[], font: RunFont, place: RunPlace): string[] {
  const { size, slant, isSideways } = place;
  const axes = isSideways ? [0, -1, -1, 0] : [1, 0, slant, -1];
  const lines: string[] = [];
  for (let at = 0; at < glyphs.length; ) {
    const { x, y } = glyphs[at] as PlacedGlyph;
    lines.push(exactly('Tm', ...axes, place.x + (x * size) / 1000, place.y - (y * size) / 1000));
    let pen = x;
    const shown = ['[<'];
    for (; glyphs[at]?.y === y; at++) {
      const glyph = glyphs[at] as PlacedGlyph;
      const step = Math.round(glyph.x - pen);
      if (Math.abs(step) > UNSEEN) {
        // A positive number leads back, but down in text that runs downwards.
        shown.push(`>${isSideways ? step : -step}<`);
        pen += step;
      }
      shown.push(font.codeOf(glyph));
      pen += font.advanceOf(glyph.glyph);
    }
    lines.push(`${shown.join('')}>] TJ`);
  }
  return lines;
}

import { hex16 } from '../systemFonts/toUnicode';
import type { PlacedGlyph } from './glyphRun';
import { exactly } from './writePath';

interface CodedGlyph extends Pick<PlacedGlyph, 'x' | 'y'> {
  code: number;
  /** How far the font itself moves on after it, in ems. */
  advance: number;
}

/** Where a run of glyphs begins, in the space of the page, and how they stand. */
export interface RunPlace {
  x: number;
  y: number;
  size: number;
  /** How far a glyph leans to the right for its height. */
  slant: number;
  /** The glyphs lie on their back, one after the other, in a font for text that runs downwards. */
  isSideways: boolean;
}

/** Text operators for glyphs in their order on the page. */
export function showGlyphs(glyphs: readonly CodedGlyph[], place: RunPlace): string[] {
  const { x: startX, y: startY, size, slant, isSideways } = place;
  const axes = isSideways ? [0, -1, -1, 0] : [1, 0, slant, -1];
  const lines: string[] = [];
  for (let at = 0; at < glyphs.length; ) {
    const { x, y } = glyphs[at] as CodedGlyph;
    lines.push(exactly('Tm', ...axes, startX + x * size, startY - y * size));
    let pen = x;
    let [shown, codes] = ['', ''];
    for (; glyphs[at]?.y === y; at++) {
      const glyph = glyphs[at] as CodedGlyph;
      const thousandths = Math.round((glyph.x - pen) * 1000);
      if (thousandths) {
        // A positive number leads back, but down in text that runs downwards.
        shown += `${codes && `<${codes}>`}${isSideways ? thousandths : -thousandths}`;
        codes = '';
        pen += thousandths / 1000;
      }
      codes += hex16(glyph.code);
      pen += glyph.advance;
    }
    lines.push(shown ? `[${shown}<${codes}>] TJ` : `<${codes}> Tj`);
  }
  return lines;
}

import { unionOf } from '../geometry/geometry';
import { isVisible } from '../text/fragmentStyle';
import { boundsOfInk, inkOfGlyph } from '../text/glyphs/inkOfGlyph';
import { buildLines } from '../text/lines/buildLines';
import { isBlank } from '../text/lines/cells';
import type { OcrWord } from '../text/ocrWord';
import type { PageText, TextCell } from '../text/pageText';

/** The words of a page with boxes that hug their letters, as recognised ones have them; invisible text too. */
export function pageWords({ runs, allRuns }: PageText): OcrWord[] {
  const visible = new Set(runs);
  const lines = buildLines(allRuns.filter(run => visible.has(run) || !isVisible(run.style)));
  return lines.flatMap(({ cells }) => {
    const words: TextCell[][] = [[]];
    for (const cell of cells) {
      if (cell.text && isBlank(cell.text)) words.push([]);
      else words.at(-1)?.push(cell);
    }
    return words.flatMap(wordOf);
  });
}

function wordOf(cells: readonly TextCell[]): OcrWord[] {
  const text = cells.map(cell => cell.text).join('');
  // Where invisible letters would show, not the box of their font.
  const boxes = cells.flatMap(({ glyph, run: { style } }) =>
    glyph ? [boundsOfInk(inkOfGlyph(glyph, { ...style, tr: 0 }))] : [],
  );
  return text && boxes.length ? [{ text, rect: boxes.reduce(unionOf) }] : [];
}

import type { Rect } from '../../geometry/geometry';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import type { TextFragment } from '../../text/pageText';
import { isSeen, isSlanted } from './pageLines';
import type { UprightPage } from './uprightPage';

/** Where words run in a slant, as below a chart or across a draft: no line of an export takes them. In page space. */
export const slantedAreas = (runs: readonly TextFragment[], { view }: UprightPage): Rect[] =>
  runs.flatMap(({ style, glyphs, cells }) => {
    const isLost =
      isSlanted(style) &&
      cells.some(({ text, glyph }) => glyph && /[\p{L}\p{N}]/u.test(text) && isSeen(glyph, style, view));
    return isLost ? [boundsOfGlyphs(glyphs, style)] : [];
  });

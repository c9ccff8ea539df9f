import type { Matrix, Rect } from '../geometry/geometry';
import { itemsAt, setEntry } from '../pdf/objects';
import type { PDFContext, PDFPage } from '../pdf/pdflib';
import { createPatternMover } from './movePatterns';
import { createSharedStreams } from './sharedStreams';
import { balancedContent } from './surplusRestores';
import { boxPath, formatExact } from './writeContent';

/** Moves all that pages of one document draw. Nothing that was cut off at the edges of `view` comes to light. */
export function createContentMover(context: PDFContext) {
  const streamOf = createSharedStreams(context);
  const movePatterns = createPatternMover(context);
  return async (page: PDFPage, matrix: Matrix, view: Rect) => {
    movePatterns(page, matrix);
    const { entries, open } = balancedContent(context, itemsAt(page.node, 'Contents'));
    if (!entries.length) return;
    const begin = `q ${matrix.map(formatExact).join(' ')} cm ${boxPath(view)} W n`;
    setEntry(page.node, 'Contents', [await streamOf(begin), ...entries, await streamOf('Q '.repeat(open + 1))]);
  };
}

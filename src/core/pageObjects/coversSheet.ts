import { joinBytes } from '../../shared/joinBytes';
import { pageContentStreams } from '../content/pageContent';
import { isOpaqueImage, paintingsOf, seenOfImage, seenOfPath } from '../content/paints';
import { parseContent } from '../content/parseContent';
import { PAINTING } from '../content/paths';
import { areaOf, intersect, type Rect } from '../geometry/geometry';
import { asDict, inheritedAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { streamBeginning } from '../pdf/streams/streamBytes';

/** How much of the content is read, in bytes: a ground is painted before all else. */
const BEGINNING = 2000;
const LINE_FEED = Uint8Array.of(10);
/** The share of the page that a ground takes at least: slides leave a margin of the paper. */
const MOST = 0.6;

/** Whether a page begins by painting its sheet, as slides and scans do: nothing is seen of what lies under that. */
export async function coversSheet(page: PDFPage, view: Rect): Promise<boolean> {
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const ops = parseContent(await beginningOf(page));
  let covered = 0;
  for (const { operation, paint, path, drawn } of paintingsOf(ops, resources)) {
    if (paint.fillOpacity < 1 || paint.isBlended || paint.isMasked || paint.isShaped) continue;
    const isFilled = path && PAINTING.get(operation.op)?.fill;
    const seen = isFilled ? seenOfPath(path) : isOpaqueImage(drawn?.dict) ? seenOfImage(paint) : undefined;
    const shown = seen && intersect(seen, view);
    // Some printers cut a picture into strips.
    covered += shown ? areaOf(shown) : 0;
  }
  return covered > MOST * areaOf(view);
}

async function beginningOf(page: PDFPage) {
  const parts: Uint8Array[] = [];
  let room = BEGINNING;
  for (const stream of pageContentStreams(page)) {
    if (room <= 0) break;
    const part = await streamBeginning(stream, room, () => undefined).catch(() => new Uint8Array());
    parts.push(part, LINE_FEED);
    room -= part.length;
  }
  return joinBytes(parts);
}

import { joinBytes } from '../../shared/joinBytes';
import { drawnPaths } from '../content/drawnPaths';
import { isName } from '../content/operands';
import { pageContentStreams } from '../content/pageContent';
import { paintsOf } from '../content/paints';
import { parseContent } from '../content/parseContent';
import { PAINTING } from '../content/paths';
import { unitBox } from '../content/spaces';
import { areaOf, intersect, type Rect } from '../geometry/geometry';
import { asDict, dictAt, inheritedAt, nameAt, objectAt, streamAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { streamBeginning } from '../pdf/streams/streamBytes';
import { boundsOfPath } from './changeRules';

/** In bytes. A ground is painted before all else. */
const BEGINNING = 2000;
const LINE_FEED = Uint8Array.of(10);
/** Of what is seen of the page. Slides leave a margin of the paper. */
const MOST = 0.6;

/** Whether a page begins by painting its sheet, as slides and scans do: nothing is seen of what lies under that. */
export async function coversSheet(page: PDFPage, view: Rect): Promise<boolean> {
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const ops = parseContent(await beginningOf(page));
  const paths = new Map([...drawnPaths(ops)].map(path => [path.to, path]));
  let covered = 0;
  for (const [index, { space, clip, fillOpacity, isBlended, isMasked, isShaped }] of paintsOf(ops, resources)) {
    if (fillOpacity < 1 || isBlended || isMasked || isShaped) continue;
    const { op = '', args = [] } = ops[index] ?? {};
    const path = PAINTING.get(op)?.fill && paths.get(index);
    const [name] = args;
    const image = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v)?.dict : undefined;
    const isOpaque = nameAt(image, 'Subtype') === 'Image' && !objectAt(image, 'SMask') && !objectAt(image, 'Mask');
    const box = path ? boundsOfPath(ops.slice(path.from, path.to), path.space) : isOpaque ? unitBox(space) : undefined;
    const seen = box && intersect(box, view);
    const shown = seen && (clip ? intersect(seen, clip) : seen);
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

import { showsAll } from '../content/clipFrame';
import { type ContentOp, isName } from '../content/operands';
import { isLayerStream, type KeepStream, pageContentBytes } from '../content/pageContent';
import { drawnBy, PaintWalk, seenOf } from '../content/paints';
import { parseContent } from '../content/parseContent';
import { unitBox } from '../content/spaces';
import type { Matrix, Rect } from '../geometry/geometry';
import { asDict, inheritedAt, nameAt } from '../pdf/objects';
import { wholeBox } from '../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../pdf/pdflib';
import type { ContentText } from '../text/pageText';
import { drawnUnder } from './inkBox';
import type { PageObject } from './pageObject';

/** In points: bullets and rules are no objects. */
const MIN_SIZE = 4;
/** Of the page: a drawing that covers more is its background. */
const FULL_PAGE = 0.85;

export interface PageScan {
  content: ContentText;
  objects: readonly PageObject[];
  /** The names of all that is placed, by operation: also of what is too small or too large for an object. */
  placed: ReadonlyMap<number, string>;
  /** How many states the content leaves open. */
  depth: number;
}

/** Reads the page's own images and drawings, in their order. Throws when its content can't be decoded. */
export function scan(page: PDFPage, keep?: KeepStream): PageScan {
  const data = pageContentBytes(page, keep);
  const ops = parseContent(data);
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const boxOf = placedBoxes(page, resources);
  const objects: PageObject[] = [];
  const placed = new Map<number, string>();
  const keyOf = createKeys();
  const walk = new PaintWalk(ops, resources);

  for (const [index, operation] of ops.entries()) {
    walk.take(index);
    const { op } = operation;
    const { space: ctm, clip, isShaped } = walk.paint;
    const found = op === 'Do' || op === 'BI' ? boxOf(operation, ctm) : undefined;
    if (!found) continue;
    const { name, kind, bbox } = found;
    const key = keyOf(name);
    placed.set(index, name);
    if (!bbox) continue;
    const seen = seenOf(bbox, walk.paint);
    const isCut = isShaped || (!!clip && !showsAll(clip, bbox));
    objects.push({
      key,
      op: index,
      kind,
      name,
      bbox,
      ...(seen && { seen }),
      ctm,
      clipped: isCut,
      ...(clip && !isCut && { frame: clip }),
    });
  }
  const content: ContentText = { id: '', data, ops, opText: new Map(), path: [], ...(resources && { resources }) };
  return { content, objects, placed, depth: walk.depth };
}

export const readPageObjects = (page: PDFPage, keep?: KeepStream): readonly PageObject[] => scan(page, keep).objects;

/** Makes the keys of objects. Small ones must be counted too: the keys of the others would hang on what is small. */
export function createKeys() {
  const ranks = new Map<string, number>();
  return (name: string) => {
    const rank = ranks.get(name) ?? 0;
    ranks.set(name, rank + 1);
    return `${name}#${rank}`;
  };
}

/** Tells what an operation places; without a box when nobody would move that. */
function placedBoxes(page: PDFPage, resources: PDFDict | undefined) {
  const [left, bottom, right, top] = wholeBox(page);
  const largest = FULL_PAGE * (right - left) * (top - bottom);
  const known = new Map();

  return (operation: ContentOp, ctm: Matrix) => {
    if (operation.op === 'BI') return { name: 'inline', kind: 'inline' as const, bbox: unlessSmall(unitBox(ctm)) };
    const operand = operation.args.at(-1);
    const drawn = drawnBy(operation, resources);
    if (!isName(operand) || !drawn || isLayerStream(drawn)) return undefined;
    const kind = ({ Image: 'image', Form: 'form' } as const)[nameAt(drawn.dict, 'Subtype') ?? ''];
    const box = kind && drawnUnder(drawn, ctm, resources, known);
    if (!box) return undefined;
    const isBackground = kind === 'form' && (box[2] - box[0]) * (box[3] - box[1]) >= largest;
    return { name: operand.v, kind, bbox: isBackground ? undefined : unlessSmall(box) };
  };
}

const unlessSmall = (box: Rect) => (box[2] - box[0] >= MIN_SIZE && box[3] - box[1] >= MIN_SIZE ? box : undefined);

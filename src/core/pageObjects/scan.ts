import { type ContentOp, isName } from '../content/operands';
import { isLayerStream, type KeepStream, pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { changedSpace, unitBox } from '../content/spaces';
import { IDENTITY, type Matrix, type Rect } from '../document/geometry';
import { wholeBox } from '../pages/pageBoxes';
import { asDict, dictAt, inheritedAt, nameAt, streamAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { drawnUnder } from './inkBox';
import type { PageObject } from './pageObject';

/** In points: bullets and rules are no objects. */
const MIN_SIZE = 4;
/** Of the page: a drawing that covers more is its background. */
const FULL_PAGE = 0.85;

export interface PageScan {
  content: Uint8Array;
  ops: readonly ContentOp[];
  objects: readonly PageObject[];
}

/** The page's own images and drawings, in their order. It reads the content, and throws where that can't be decoded. */
export function scan(page: PDFPage, keep?: KeepStream): PageScan {
  const content = pageContentBytes(page, keep);
  const ops = parseContent(content);
  const boxOf = placedBoxes(page);
  const objects: PageObject[] = [];
  const ranks = new Map<string, number>();
  const outer: { ctm: Matrix; clipped: boolean }[] = [];
  let [ctm, clipped] = [IDENTITY, false];

  for (const [index, operation] of ops.entries()) {
    const { op } = operation;
    if (op === 'q') outer.push({ ctm, clipped });
    else if (op === 'Q') ({ ctm, clipped } = outer.pop() ?? { ctm, clipped });
    else if (op === 'cm') ctm = changedSpace(operation, ctm);
    else if (op === 'W' || op === 'W*') clipped = true;
    const placed = op === 'Do' || op === 'BI' ? boxOf(operation, ctm) : undefined;
    if (!placed) continue;
    const { name, kind, bbox } = placed;
    const rank = ranks.get(name) ?? 0;
    // Small ones count too, or the keys of the others would hang on what is small.
    ranks.set(name, rank + 1);
    if (bbox) objects.push({ key: `${name}#${rank}`, op: index, kind, name, bbox, ctm, clipped });
  }
  return { content, ops, objects };
}

export const readPageObjects = (page: PDFPage, keep?: KeepStream): readonly PageObject[] => scan(page, keep).objects;

/** Tells what an operation places; without a box when nobody would move that. */
function placedBoxes(page: PDFPage) {
  const [left, bottom, right, top] = wholeBox(page);
  const largest = FULL_PAGE * (right - left) * (top - bottom);
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const known = new Map();

  return ({ op, args }: ContentOp, ctm: Matrix) => {
    if (op === 'BI') return { name: 'inline', kind: 'inline' as const, bbox: unlessSmall(unitBox(ctm)) };
    const operand = args.at(-1);
    const drawn = isName(operand) ? streamAt(dictAt(resources, 'XObject'), operand.v) : undefined;
    if (!isName(operand) || !drawn || isLayerStream(drawn)) return undefined;
    const kind = ({ Image: 'image', Form: 'form' } as const)[nameAt(drawn.dict, 'Subtype') ?? ''];
    const box = kind && drawnUnder(drawn, ctm, resources, known);
    if (!box) return undefined;
    const isBackground = kind === 'form' && (box[2] - box[0]) * (box[3] - box[1]) >= largest;
    return { name: operand.v, kind, bbox: isBackground ? undefined : unlessSmall(box) };
  };
}

const unlessSmall = (box: Rect) => (box[2] - box[0] >= MIN_SIZE && box[3] - box[1] >= MIN_SIZE ? box : undefined);

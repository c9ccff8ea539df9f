import { IDENTITY, intersect, type Matrix, type Rect } from '../geometry/geometry';
import { dictAt, nameAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { rectangleOf } from './clipFrame';
import { drawnPaths } from './drawnPaths';
import { type FillSetting, INITIAL_FILL, setFill } from './fill';
import { type ContentOp, isName, isNumber } from './operands';
import { PAINTING } from './paths';
import { changedSpace } from './spaces';

/** How something is painted. */
export interface Paint {
  space: Matrix;
  fill: FillSetting;
  stroke: FillSetting;
  lineWidth: number;
  fillOpacity: number;
  strokeOpacity: number;
  /** It mixes with what lies under it, or is drawn through a mask. */
  isMixed: boolean;
  /** What is seen of it. Null for a clip that is no box. */
  clip?: Rect | null;
}

export const PLAIN_PAINT: Paint = {
  space: IDENTITY,
  fill: INITIAL_FILL,
  stroke: INITIAL_FILL,
  lineWidth: 1,
  fillOpacity: 1,
  strokeOpacity: 1,
  isMixed: false,
};

const COLORS = new Set(['g', 'rg', 'k', 'cs', 'sc', 'scn']);

/** For each path, image and form that a content paints, how: by the rank of the operation that does it. */
export function paintsOf(
  ops: readonly ContentOp[],
  resources: PDFDict | undefined,
  around = PLAIN_PAINT,
): ReadonlyMap<number, Paint> {
  const paints = new Map<number, Paint>();
  const clips = new Map([...drawnPaths(ops)].flatMap(path => (path.clips ? [[path.to, path] as const] : [])));
  const outer: Paint[] = [];
  let paint = around;
  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const color = op.toLowerCase();
    if (op === 'q') outer.push(paint);
    else if (op === 'Q') paint = outer.pop() ?? paint;
    else if (op === 'cm') paint = { ...paint, space: changedSpace(operation, paint.space) };
    else if (op === 'w') paint = { ...paint, lineWidth: args.find(isNumber) ?? 1 };
    else if (op === 'gs') paint = { ...paint, ...settingsOf(operation, resources, paint) };
    else if (COLORS.has(color)) {
      const kind = op === color ? 'fill' : 'stroke';
      paint = { ...paint, [kind]: setFill(paint[kind], { ...operation, op: color }, resources) };
    } else if (op === 'Do' || op === 'BI') paints.set(index, paint);
    else if (PAINTING.has(op)) {
      paints.set(index, paint);
      const path = clips.get(index);
      const box = path && rectangleOf(ops.slice(path.from, path.to), paint.space);
      if (path && paint.clip !== null)
        paint = { ...paint, clip: box ? (paint.clip ? (intersect(paint.clip, box) ?? [0, 0, 0, 0]) : box) : null };
    }
  }
  return paints;
}

function settingsOf({ args: [name] }: ContentOp, resources: PDFDict | undefined, before: Paint): Partial<Paint> {
  const settings = isName(name) ? dictAt(dictAt(resources, 'ExtGState'), name.v) : undefined;
  if (!settings) return {};
  const blend = nameAt(settings, 'BM');
  const isMasked = !!dictAt(settings, 'SMask');
  return {
    lineWidth: numberAt(settings, 'LW') ?? before.lineWidth,
    fillOpacity: numberAt(settings, 'ca') ?? before.fillOpacity,
    strokeOpacity: numberAt(settings, 'CA') ?? before.strokeOpacity,
    isMixed: isMasked || (blend ? blend !== 'Normal' && blend !== 'Compatible' : before.isMixed),
  };
}

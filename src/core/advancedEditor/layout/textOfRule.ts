// Rules, marks and fills belong to a text, and go to another page with it: the lines over the names below a deed, the rule
// over a note, the mark of a list item.
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { SAME_HEIGHT, sharesColumn } from './columns';
import { type FlowingDrawing, middleOf } from './drawnAround';
import { type Extents, extentsAt } from './pushes';

export interface TextOfRule {
  /** Of the paragraph. */
  key: string;
  /** The rule parts two rows of a table: a cell of the upper one, which ends with it too. */
  rowAbove?: string;
}

interface Text extends Extents {
  key: string;
  fontSize: number;
}

/** In points. */
const THIN = 3;

/** Nothing for what is more than rules, plain fills or a disc. `texts` are those that flow. */
export function textOfRule(
  { rect, shapes, disc, images }: PrintedDrawing,
  { inside, on }: Pick<FlowingDrawing, 'inside' | 'on'>,
  texts: readonly Text[],
  rotation: number,
): TextOfRule | undefined {
  if (inside.size || images.length || !(shapes?.length || disc)) return undefined;
  if (on !== undefined) return { key: on };
  const place = extentsAt(rect, rotation);
  const [width, height] = [place.along, place.perp].map(([from, to]) => to - from) as [number, number];
  if (height <= THIN) return textAtLine(place, texts);
  return width <= THIN ? textAtBar(place, texts) : undefined;
}

/** The nearest one above or below. */
function textAtLine(line: Extents, texts: readonly Text[]): TextOfRule | undefined {
  const { perp } = line;
  const apart = (text: Extents) => Math.max(perp[0] - text.perp[1], text.perp[0] - perp[1]);
  const near = texts.filter(text => sharesColumn(text, line)).sort((a, b) => apart(a) - apart(b));
  const isAbove = (text: Extents) => middleOf(text) > middleOf(line);
  const [above, below] = [near.find(isAbove), near.find(text => !isAbove(text))];
  if (above && below && Math.abs(apart(above) - apart(below)) < SAME_HEIGHT) {
    const row = texts.filter(text => Math.abs(text.perp[1] - below.perp[1]) < SAME_HEIGHT);
    if (row.length > 1) return { key: below.key, rowAbove: above.key };
  }
  return near[0] && { key: near[0].key };
}

/** The one at whose left it stands, as high as that. Between two columns, it belongs to neither. */
function textAtBar({ along, perp: [low, high] }: Extents, texts: readonly Text[]): TextOfRule | undefined {
  const beside = texts.filter(text => text.perp[0] < high && text.perp[1] > low);
  const own = beside.find(({ perp, fontSize }) => low > perp[0] - fontSize / 2 && high < perp[1] + fontSize / 2);
  return own && beside.every(text => text.along[0] > along[0]) ? { key: own.key } : undefined;
}

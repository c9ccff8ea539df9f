// The tables among what was added to a page before the editor was opened. The file has no words of them but those that it
// shows: rules and texts tell by their ids which edge or cell they are, and by their places whether they still are.
import { compact } from '../../../shared/compact';
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import type { AddedObject, AddedShape, AddedText } from '../../addedObjects/addedObject';
import { TABLE_PART } from '../../addedObjects/textOfPage';
import { isInRect, moveRect, type Rect, transformRect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import { FRAME_PADDING } from '../../textStyle/textStyle';
import type { Cell, CellLook, TableBox } from '../additions/advancedExtras';
import { drawnLook } from '../additions/drawnLook';
import { sharesOf } from '../additions/tables';
import { CELL_MARGIN, differences, isUsualRule, type PageGeom, textStyle } from './boxObjects';
import { unbrokenCell } from './objectBox';
import { toHundredth } from './pushes';

/** More would hold its page up. */
const MOST_CELLS = 10_000;
/** Of letters, where a table has none that tell. */
const USUAL_SIZE = 10;

interface Part<Kind = AddedObject> {
  object: Kind;
  /** As it is seen, from the upper left corner of its page. */
  rect: Rect;
  /** Of a rule. */
  edge?: string;
  cell?: Cell;
}

export interface FoundTable {
  box: TableBox;
  /** What it consists of. */
  parts: readonly AddedObject[];
}

export function tableBoxes(objects: readonly AddedObject[], page: string, geom: PageGeom): FoundTable[] {
  const named = objects.flatMap(object => {
    const found = object.kind !== 'image' && object.rotation === geom.rotation && TABLE_PART.exec(object.id);
    return found ? [{ object, found }] : [];
  });
  if (!named.length) return [];
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  return [...groupBy(named, ({ found }) => found[1] as string)].flatMap(([name, group]) => {
    const parts = group.map(
      ({ object, found: [, , kind, edge, row, column] }): Part => ({
        object,
        rect: transformRect(toShown, object.rect),
        ...((kind === 'x' || kind === 'y') && { edge: `${kind}${Number(edge)}` }),
        ...(row && { cell: [Number(row), Number(column)] as const }),
      }),
    );
    // A copy on another page is another table.
    const box = tableOf(parts, `${name}${(group[0]?.found[6] ?? '').replaceAll('-', '')}`, page);
    return box ? [{ box, parts: parts.map(({ object }) => object) }] : [];
  });
}

const isText = (part: Part): part is Part<AddedText> => part.object.kind === 'text';
const isShape = (part: Part): part is Part<AddedShape> => part.object.kind === 'shape';

/** Nothing where a part is missing or has been moved: what is seen stays as it is. */
function tableOf(parts: readonly Part[], id: string, page: string): TableBox | undefined {
  const edges = { xs: edgesOf(parts, 'x'), ys: edgesOf(parts, 'y') };
  const { xs, ys } = edges;
  const texts = parts.filter(isText).map(text => ({ ...text, ...placeInCell(text, edges) }));
  if (xs.length < 2 || ys.length < 2 || xs.length * ys.length > MOST_CELLS) return undefined;
  if (!texts.every(({ isInPlace }) => isInPlace)) return undefined;

  const [x, y] = [xs[0] as number, ys[0] as number];
  const size = heaviest(texts.map(({ object }) => [object.style.size, 1] as const)) ?? USUAL_SIZE;
  const byCell = new Map(texts.map(text => [String(text.cell), text]));
  const grid = <Item>(of: (row: number, column: number) => Item) =>
    ys.slice(1).map((_, row) => xs.slice(1).map((_, column) => of(row, column)));
  const looksOfTexts = grid((row, column) => {
    const text = byCell.get(`${row},${column}`);
    const style = text && differences(text.object.style, textStyle({ size }));
    return text && { ...text.look, ...(Object.keys(style ?? {}).length > 0 && { style }) };
  });
  const shapes = parts
    .filter(isShape)
    .flatMap(({ object: { fill: color, opacity }, rect }) =>
      color ? { rect: moveRect(rect, [-x, -y]), color, opacity } : [],
    );
  const fromCorner = (edges: readonly number[], corner: number) => edges.map(edge => edge - corner);
  const { rules, fills, marks } = drawnLook(shapes, fromCorner(xs, x), fromCorner(ys, y));
  const looks = grid((row, column): CellLook => {
    const [fill, drawn] = [fills[row]?.[column], marks[row]?.[column]];
    const others = looksOfTexts.map(line => line[column]);
    const look = others[row] ?? likeOthers(others, row);
    return { ...look, ...(fill && { fill }), ...(drawn && { marks: drawn }) };
  });
  const box: TableBox = {
    id,
    page,
    kind: 'table',
    x,
    y,
    width: (xs.at(-1) as number) - x,
    height: (ys.at(-1) as number) - y,
    cells: grid((row, column) => byCell.get(`${row},${column}`)?.object.text ?? ''),
    size,
    colWidths: sharesOf(xs),
    rowHeights: sharesOf(ys),
    ...(looks.flat().some(look => Object.keys(look).length > 0) && { looks }),
    ...(![...rules.level, ...rules.upright].flat().every(isUsualRule) && { rules }),
  };
  return { ...box, cells: grid((row, column) => unbrokenCell(box, [row, column])) };
}

/** Where columns or rows part. None where one of the edges is missing, or no longer in its order. */
function edgesOf(parts: readonly Part[], axis: 'x' | 'y'): number[] {
  const [low, high] = axis === 'x' ? ([0, 2] as const) : ([1, 3] as const);
  const places = new Map<number, number>();
  for (const { edge, rect } of parts)
    if (edge?.startsWith(axis)) places.set(Number(edge.slice(1)), (rect[low] + rect[high]) / 2);
  const edges = Array.from(places, (_, at) => places.get(at) ?? Number.NaN);
  return edges.every((edge, at) => (at === 0 ? !Number.isNaN(edge) : edge > (edges[at - 1] ?? edge))) ? edges : [];
}

/** In points: so much further than its cell reaches, a text may begin or end. */
const BESIDE = 6;

/** How a text lies in its cell, and whether it still does. */
function placeInCell({ object, rect, cell = [0, 0] }: Part<AddedText>, { xs, ys }: Record<'xs' | 'ys', number[]>) {
  const [row, column] = cell;
  const [x1, y1, x2, y2] = rect;
  const { align } = object.style;
  const covered = (edges: readonly number[], first: number, from: number, to: number) => {
    let count = 1;
    const middle = () => ((edges[first + count] ?? Infinity) + (edges[first + count + 1] ?? Infinity)) / 2;
    while (middle() > from && middle() < to) count++;
    return count;
  };
  const [across, down] = [covered(xs, column, x1, x2), covered(ys, row, y1, y2)];
  const [left = Infinity, right = -Infinity] = [xs[column], xs[column + across]];
  const [top = Infinity, bottom = -Infinity] = [ys[row], ys[row + down]];
  const indent =
    align === 'right' ? right + FRAME_PADDING - x2 : align === 'center' ? CELL_MARGIN : x1 - left + FRAME_PADDING;
  const drop = y1 - top + FRAME_PADDING;
  const anchor = align === 'right' ? x2 : align === 'center' ? (x1 + x2) / 2 : x1;
  const isInside = isInRect([anchor, y1], [left - BESIDE, top - BESIDE, right + BESIDE, bottom]);
  const margin = (length: number) => (Math.abs(length - CELL_MARGIN) < 0.01 ? undefined : toHundredth(length));
  const look: CellLook = compact({
    indent: margin(indent),
    drop: margin(drop),
    across: across > 1 ? across : undefined,
    down: down > 1 ? down : undefined,
    spans: object.spans,
  });
  return { look, isInPlace: isInside };
}

/** An empty cell is as the nearest one of its column that has a text, rather not the heading. */
function likeOthers(column: readonly (CellLook | undefined)[], row: number): CellLook {
  const distance = (at: number) => Math.abs(at - row) + (at === 0 ? column.length : 0);
  const [nearest] = column
    .flatMap((look, at) => (look ? { look, at } : []))
    .sort((a, b) => distance(a.at) - distance(b.at));
  const { across: _, down: _d, spans: _s, ...look } = nearest?.look ?? {};
  return look;
}

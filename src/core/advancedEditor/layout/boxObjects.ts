import type { AddedObject, AddedShape, AddedText } from '../../addedObjects/addedObject';
import type { Rgb } from '../../geometry/color';
import { applyMatrix, invertMatrix, moveRect, type Rect } from '../../geometry/geometry';
import { rectFromVisualBox, viewportTransform } from '../../geometry/viewGeometry';
import { DEFAULT_TEXT_STYLE, FRAME_PADDING, type TextStyle, textLineHeight } from '../../textStyle/textStyle';
import type { Cell, CellLook, ExtraBox, TableBox, TableRule, TextBox } from '../additions/advancedExtras';
import { makesRoom, tableShares } from '../additions/tables';
import { textInLines } from './textInLines';

/** A page as it is shown. */
export interface PageGeom {
  /** What is seen of it, in page space. */
  view: Rect;
  /** The total one, clockwise. */
  rotation: number;
}

/** Where a box of the page as it is shown lies in page space. */
export const toPageRect = ({ view, rotation }: PageGeom, x: number, y: number, width: number, height: number) =>
  rectFromVisualBox(applyMatrix(invertMatrix(viewportTransform(view, 1, rotation)), [x, y]), width, height, rotation);

/** In points. */
const TABLE_RULE = 0.75;

/** An object keeps its id as long as its box is there: what draws it need not begin anew. */
export function boxObjects(box: ExtraBox, geom: PageGeom): AddedObject[] {
  const rect = toPageRect(geom, box.x, box.y, box.width, box.height);
  const { id } = box;
  const { rotation } = geom;
  switch (box.kind) {
    case 'image':
      return [{ kind: 'image', id, rect, rotation, format: box.format, binary: box.binary, opacity: 1 }];
    case 'shape': {
      const { shape, stroke, fill, lineWidth: width, points } = box;
      if (!stroke && !fill) return [];
      const look = { ...(stroke && { stroke }), ...(fill && { fill }), ...(points && { points }) };
      return [{ kind: 'shape', id, rect, rotation, shape, width, opacity: 1, ...look }];
    }
    case 'text':
      return textObjects(box, geom);
    case 'table':
      return tableObjects(box, geom);
  }
}

export const textStyle = ({ size, bold, italic, family, color, align, otherStyle }: Partial<TextBox>): TextStyle => ({
  ...DEFAULT_TEXT_STYLE,
  ...otherStyle,
  ...(size && { size }),
  bold: !!bold,
  italic: !!italic,
  ...(family && { family }),
  ...(color && { color }),
  ...(align && { align }),
});

/** What a style has that the usual one doesn't. */
export const differences = (style: TextStyle, usual: TextStyle): Partial<TextStyle> =>
  Object.fromEntries(
    Object.entries(style).filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(usual, key))),
  );

const textObjects = (box: TextBox, geom: PageGeom) => (box.text.trim() ? [boxText(box, geom)] : []);

/** Along its lines and across them. */
const sidesOf = ({ width, height, orientation }: TextBox) =>
  (orientation ? [height, width] : [width, height]) as [number, number];

/** The text of a box in its lines. */
export const linesIn = (box: TextBox) => textInLines(box.text, sidesOf(box)[0] - 4, textStyle(box), box.spans);

/** As an object of its page, also when it is empty. */
export function boxText(box: TextBox, geom: PageGeom): AddedText {
  const { id, x, y, width, height, orientation, valign } = box;
  const style = textStyle(box);
  const [, across] = sidesOf(box);
  const { text, spans } = linesIn(box);
  const used = Math.min(across, heightOf(text, style) + 4);
  const shift = valign === 'middle' ? (across - used) / 2 : valign === 'bottom' ? across - used : 0;
  const [rect, turn] = orientation
    ? [toPageRect(geom, orientation === 90 ? x + width - shift - used : x + shift, y, used, height), 360 - orientation]
    : [toPageRect(geom, x, y + shift, width, valign ? used : height), 0];
  return {
    kind: 'text',
    id,
    rect,
    rotation: (geom.rotation + turn) % 360,
    text,
    style,
    ...(spans.length && { spans }),
  };
}

const heightOf = (text: string, style: TextStyle) => text.split('\n').length * style.size * textLineHeight(style);

/** A box grows with its text, and never shrinks by it. One that places its text keeps its height. */
export function grownText(box: TextBox): TextBox {
  const height = heightOf(linesIn(box).text, textStyle(box));
  if (box.valign || box.orientation || height <= box.height) return box;
  return { ...box, height, ...makesRoom(box) };
}

/** The row grows with the text of a cell, and the others keep their heights. */
export function grownTable(table: TableBox, cell: Cell): TableBox {
  const edges = tableEdges(table);
  const heights = edges.ys.slice(1).map((bottom, row) => bottom - (edges.ys[row] ?? 0));
  const [{ size, lineHeight }, { top, bottom }] = [cellStyle(table, cell), cellArea(table, cell, edges)];
  const { drop = CELL_MARGIN } = lookOfCell(table, cell);
  const lines = linesInCell(table, cell, edges).text.split('\n').length;
  const missing = drop - 1 + lines * size * textLineHeight({ lineHeight }) - (bottom - top);
  if (missing <= LEAST_GROWTH) return table;
  const last = cell[0] + (lookOfCell(table, cell).down ?? 1) - 1;
  const height = table.height + missing;
  const rowHeights = heights.map((high, row) => (row === last ? high + missing : high) / height);
  return { ...table, height, rowHeights, ...makesRoom(table) };
}

interface TableEdges {
  xs: readonly number[];
  ys: readonly number[];
}

/** Where the rules of a table lie, from its corner. */
export function tableEdges(table: TableBox): TableEdges {
  const { columns, rows } = tableShares(table);
  function edges(shares: readonly number[], length: number) {
    const places = [0];
    for (const share of shares) places.push((places.at(-1) as number) + share * length);
    return places;
  }
  return { xs: edges(columns, table.width), ys: edges(rows, table.height) };
}

/** Between a rule and the text in the cell, in points. */
export const CELL_MARGIN = 3;
/** In points: a printed line may need so little more than its row has. */
const LEAST_GROWTH = 0.5;

export const lookOfCell = ({ looks }: TableBox, [row, column]: Cell): CellLook => looks?.[row]?.[column] ?? {};

export const cellStyle = (table: TableBox, cell: Cell): TextStyle => ({
  ...textStyle({ size: table.size }),
  ...lookOfCell(table, cell).style,
});

/** From the corner of the table. */
function cellArea(table: TableBox, cell: Cell, { xs, ys }: TableEdges) {
  const [row, column] = cell;
  const { across = 1, down = 1 } = lookOfCell(table, cell);
  const [left = 0, right = left] = [xs[column], xs[Math.min(column + across, xs.length - 1)]];
  const [top = 0, bottom = top] = [ys[row], ys[Math.min(row + down, ys.length - 1)]];
  return { left, right, top, bottom };
}

/** The text of a cell in its lines. */
export function linesInCell(
  table: TableBox,
  cell: Cell,
  edges = tableEdges(table),
  text = table.cells[cell[0]]?.[cell[1]] ?? '',
) {
  const { left, right } = cellArea(table, cell, edges);
  const { indent = CELL_MARGIN, spans } = lookOfCell(table, cell);
  const width = right - left - indent - Math.min(indent, CELL_MARGIN);
  return textInLines(text, width, cellStyle(table, cell), spans);
}

/** As an object of its page, also when it is empty. */
export function cellText(table: TableBox, cell: Cell, geom: PageGeom, edges = tableEdges(table)): AddedText {
  const [row, column] = cell;
  const { left, right, top, bottom } = cellArea(table, cell, edges);
  const style = cellStyle(table, cell);
  const { indent = CELL_MARGIN, drop = CELL_MARGIN } = lookOfCell(table, cell);
  const [x1, x2] =
    style.align === 'right'
      ? [left + 1, right + FRAME_PADDING - indent]
      : [left + (style.align === 'center' ? 1 : indent - FRAME_PADDING), right - 1];
  const y = top + drop - FRAME_PADDING;
  const { text, spans } = linesInCell(table, cell, edges);
  return {
    kind: 'text',
    id: `${table.id}-${row}-${column}`,
    rect: toPageRect(geom, table.x + x1, table.y + y, x2 - x1, bottom - 1 - y),
    rotation: geom.rotation,
    text,
    style,
    ...(spans.length && { spans }),
  };
}

export const USUAL_RULE: TableRule = { width: TABLE_RULE, color: [0, 0, 0] };

export const isUsualRule = (rule: TableRule | null) => JSON.stringify(rule) === JSON.stringify(USUAL_RULE);

/** Around each stretch of cells that are alike: from the first one to the one after the last. */
function stretches<Item>(items: readonly (Item | null | undefined)[]) {
  const found: { from: number; to: number; item: Item }[] = [];
  for (const [at, item] of items.entries()) {
    const last = found.at(-1);
    if (item && last?.to === at && JSON.stringify(last.item) === JSON.stringify(item)) last.to++;
    else if (item) found.push({ from: at, to: at + 1, item });
  }
  return found;
}

/** Fills, rules and texts. Each edge has one rule at least, drawn or not: it tells where the cells are. See `tableBoxes`. */
function tableObjects(table: TableBox, geom: PageGeom): AddedObject[] {
  const { id, x, y, width, height, cells, rules, looks = [] } = table;
  const { rotation } = geom;
  if (!cells[0]?.length) return [];
  const edges = tableEdges(table);
  const { xs, ys } = edges;
  const box = (name: string, [left, top, right, bottom]: Rect, fill?: Rgb): AddedShape => ({
    kind: 'shape',
    shape: 'rectangle',
    id: `${id}-${name}`,
    rect: toPageRect(geom, x + left, y + top, right - left, bottom - top),
    rotation,
    width: 0,
    ...(fill && { fill }),
    opacity: 1,
  });
  const fills = looks.flatMap((row, r) =>
    stretches(row.map(({ fill }) => fill)).map(({ from, to, item }) =>
      box(`f${r}-${from}`, [xs[from] ?? 0, ys[r] ?? 0, xs[to] ?? width, ys[r + 1] ?? height], item),
    ),
  );
  const marks = looks.flatMap((row, r) =>
    row.flatMap(({ marks = [] }, c) =>
      marks.map(({ rect, color }, at) => box(`m${r}-${c}-${at}`, moveRect(rect, [xs[c] ?? 0, ys[r] ?? 0]), color)),
    ),
  );
  function along(
    name: string,
    own: readonly (TableRule | null)[],
    places: readonly number[],
    rectOf: (from: number, to: number, half: number) => Rect,
  ) {
    const found = stretches(own);
    const [end = 0] = places.slice(-1);
    if (!found.length) return [box(name, rectOf(0, end, TABLE_RULE / 2))];
    return found.map(({ from, to, item: { width, color } }) =>
      box(from ? `${name}-${from}` : name, rectOf(places[from] ?? 0, places[to] ?? end, width / 2), color),
    );
  }
  const level = ys.flatMap((at, edge) =>
    along(`y${edge}`, rules ? (rules.level[edge] ?? []) : xs.slice(1).map(() => USUAL_RULE), xs, (from, to, half) => [
      from,
      at - half,
      to,
      at + half,
    ]),
  );
  const upright = xs.flatMap((at, edge) =>
    along(
      `x${edge}`,
      rules ? rules.upright.map(row => row[edge] ?? null) : ys.slice(1).map(() => USUAL_RULE),
      ys,
      (from, to, half) => [at - half, from, at + half, to],
    ),
  );
  const texts = cells.flatMap((row, r) =>
    row.flatMap((cell, c) => (cell.trim() ? cellText(table, [r, c], geom, edges) : [])),
  );
  return [...fills, ...marks, ...level, ...upright, ...texts];
}

import type { AddedObject, AddedShape, AddedText } from '../../addedObjects/addedObject';
import { applyMatrix, invertMatrix, type Rect } from '../../geometry/geometry';
import { rectFromVisualBox, viewportTransform } from '../../geometry/viewGeometry';
import { DEFAULT_TEXT_STYLE, type TextStyle } from '../../textStyle/textStyle';
import type { Cell, ExtraBox, TableBox, TextBox } from '../additions/advancedExtras';
import { makesRoom, tableShares } from '../additions/tables';
import { type TextInLines, textInLines } from './textInLines';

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
const LINE = 1.2;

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

export const textStyle = ({ size, bold, italic, family, color, align }: Partial<TextBox>): TextStyle => ({
  ...DEFAULT_TEXT_STYLE,
  ...(size && { size }),
  bold: !!bold,
  italic: !!italic,
  ...(family && { family }),
  ...(color && { color }),
  ...(align && { align }),
});

const textObjects = (box: TextBox, geom: PageGeom) => (box.text.trim() ? [boxText(box, geom)] : []);

/** Along its lines and across them. */
const sidesOf = ({ width, height, orientation }: TextBox) =>
  (orientation ? [height, width] : [width, height]) as [number, number];

/** The text of a box in its lines. */
export const linesIn = (box: TextBox) => textInLines(box.text, sidesOf(box)[0] - 4, textStyle(box), box.spans);

/** As an object of its page, also when it is empty. */
export function boxText(box: TextBox, geom: PageGeom): AddedText {
  const { id, x, y, width, height, orientation, valign, size } = box;
  const style = textStyle(box);
  const [, across] = sidesOf(box);
  const { text, spans } = linesIn(box);
  const used = Math.min(across, text.split('\n').length * size * LINE + 4);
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

const heightOf = ({ text }: TextInLines, size: number) => text.split('\n').length * size * LINE;

/** A box grows with its text, and never shrinks by it. One that places its text keeps its height. */
export const grownText = (box: TextBox): TextBox =>
  box.valign || box.orientation ? box : { ...box, height: Math.max(box.height, heightOf(linesIn(box), box.size)) };

/** The row grows with the text of a cell, and the others keep their heights. */
export function grownTable(table: TableBox, cell: Cell): TableBox {
  const { ys } = tableEdges(table);
  const heights = ys.slice(1).map((bottom, row) => bottom - (ys[row] ?? 0));
  const missing = heightOf(linesInCell(table, cell), table.size) + 2 - (heights[cell[0]] ?? 0);
  if (missing <= 0) return table;
  const height = table.height + missing;
  const rowHeights = heights.map((high, row) => (row === cell[0] ? high + missing : high) / height);
  return { ...table, height, rowHeights, ...makesRoom(table) };
}

/** Where the rules of a table lie, from its corner. */
export function tableEdges(table: TableBox) {
  const { columns, rows } = tableShares(table);
  function edges(shares: readonly number[], length: number) {
    const places = [0];
    for (const share of shares) places.push((places.at(-1) as number) + share * length);
    return places;
  }
  return { xs: edges(columns, table.width), ys: edges(rows, table.height) };
}

/** Of the letters in a cell, from its left rule to its right one. */
const CELL_MARGINS = 6;

/** The text of a cell in its lines. */
export function linesInCell(table: TableBox, [row, column]: Cell, { xs } = tableEdges(table)) {
  const width = (xs[column + 1] ?? 0) - (xs[column] ?? 0);
  return textInLines(table.cells[row]?.[column] ?? '', width - CELL_MARGINS, textStyle({ size: table.size }));
}

/** As an object of its page, also when it is empty. */
export function cellText(table: TableBox, cell: Cell, geom: PageGeom, edges = tableEdges(table)): AddedText {
  const [row, column] = cell;
  const { xs, ys } = edges;
  const [left = 0, right = 0, top = 0, bottom = 0] = [xs[column], xs[column + 1], ys[row], ys[row + 1]];
  return {
    kind: 'text',
    id: `${table.id}-${row}-${column}`,
    rect: toPageRect(geom, table.x + left + 1, table.y + top + 1, right - left - 2, bottom - top - 2),
    rotation: geom.rotation,
    text: linesInCell(table, cell, edges).text,
    style: textStyle({ size: table.size }),
  };
}

function tableObjects(table: TableBox, geom: PageGeom): AddedObject[] {
  const { id, x, y, width, height, cells } = table;
  const { rotation } = geom;
  if (!cells[0]?.length) return [];
  const { xs, ys } = tableEdges(table);
  const rule = (name: string, ...[left, top, wide, high]: [number, number, number, number]): AddedShape => ({
    kind: 'shape',
    shape: 'rectangle',
    id: `${id}-${name}`,
    rect: toPageRect(geom, x + left, y + top, wide, high),
    rotation,
    width: 0,
    fill: [0, 0, 0],
    opacity: 1,
  });
  const texts = cells.flatMap((row, r) =>
    row.flatMap((cell, c) => (cell.trim() ? cellText(table, [r, c], geom, { xs, ys }) : [])),
  );
  return [
    ...ys.map((top, at) => rule(`y${at}`, 0, top - TABLE_RULE / 2, width, TABLE_RULE)),
    ...xs.map((left, at) => rule(`x${at}`, left - TABLE_RULE / 2, 0, TABLE_RULE, height)),
    ...texts,
  ];
}

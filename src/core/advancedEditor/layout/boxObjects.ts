import type { AddedObject, AddedShape, AddedText } from '../../addedObjects/addedObject';
import { DEFAULT_TEXT_STYLE, type TextStyle } from '../../addedObjects/textStyle';
import { applyMatrix, invertMatrix, type Rect } from '../../document/geometry';
import { rectFromVisualBox, viewportTransform } from '../../document/viewGeometry';
import type { ExtraBox, TableBox, TextBox } from '../additions/advancedExtras';
import { tableShares } from '../additions/tables';
import { breakText, wrapText } from './wrapText';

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

/** The text of a box in its lines, also an empty one. Every letter keeps its place. */
export function boxText(box: TextBox, geom: PageGeom): AddedText {
  const { id, x, y, width, height, orientation, valign, size, spans } = box;
  const style = textStyle(box);
  const [along, across] = orientation ? [height, width] : [width, height];
  const text = breakText(box.text, along - 4, style, spans);
  const used = Math.min(across, text.split('\n').length * size * LINE + 4);
  const shift = valign === 'middle' ? (across - used) / 2 : valign === 'bottom' ? across - used : 0;
  const [rect, turn] = orientation
    ? [toPageRect(geom, orientation === 90 ? x + width - shift - used : x + shift, y, used, height), 360 - orientation]
    : [toPageRect(geom, x, y + shift, width, valign ? used : height), 0];
  return { kind: 'text', id, rect, rotation: (geom.rotation + turn) % 360, text, style, ...(spans && { spans }) };
}

/** The height that a text needs at the width of its box. */
export function textHeight(box: TextBox) {
  const lines = breakText(box.text, box.width - 4, textStyle(box), box.spans).split('\n').length;
  return lines * box.size * LINE;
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

function tableObjects(table: TableBox, geom: PageGeom): AddedObject[] {
  const { id, x, y, width, height, cells, size } = table;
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
  const style = textStyle({ size });
  const texts = cells.flatMap((row, r) =>
    row.flatMap((cell, c): AddedText[] => {
      const [left = 0, right = 0, top = 0, bottom = 0] = [xs[c], xs[c + 1], ys[r], ys[r + 1]];
      if (!cell.trim()) return [];
      const rect = toPageRect(geom, x + left + 1, y + top + 1, right - left - 2, bottom - top - 2);
      const text = wrapText(cell, right - left - 6, style);
      return [{ kind: 'text', id: `${id}-${r}-${c}`, rect, rotation, text, style }];
    }),
  );
  return [
    ...ys.map((top, at) => rule(`y${at}`, 0, top - TABLE_RULE / 2, width, TABLE_RULE)),
    ...xs.map((left, at) => rule(`x${at}`, left - TABLE_RULE / 2, 0, TABLE_RULE, height)),
    ...texts,
  ];
}

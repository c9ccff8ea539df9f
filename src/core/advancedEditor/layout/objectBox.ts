import type { AddedObject, AddedText } from '../../addedObjects/addedObject';
import { layoutTextObject } from '../../addedObjects/textLayout';
import { transformRect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import type { Cell, ExtraBox, TableBox, TextBox } from '../additions/advancedExtras';
import { linesIn, linesInCell, type PageGeom } from './boxObjects';

/** In points: widths are rounded in a file. */
const LEAST_SPARE = 0.05;

/**
 * The box that would have become such an object: of what was added before the editor was opened. Nothing for shapes, which
 * may cover text, and for what no box looks like.
 */
export function objectBox(object: AddedObject, page: string, geom: PageGeom): ExtraBox | undefined {
  if (object.kind === 'shape' || object.rotation !== geom.rotation) return undefined;
  const [x1, y1, x2, y2] = transformRect(viewportTransform(geom.view, 1, geom.rotation), object.rect);
  const place = { id: object.id, page, x: x1, y: y1, width: x2 - x1, height: y2 - y1 };
  if (object.kind === 'text') return textBox(object, place);
  const { kind, format, binary, opacity } = object;
  return opacity === 1 ? { ...place, kind, format, binary } : undefined;
}

function textBox({ text, style, spans }: AddedText, place: Omit<TextBox, keyof AddedText['style'] | 'kind' | 'text'>) {
  const { family, size, bold, italic, color, align, ...otherStyle } = style;
  // Lines that came from another page fill theirs to the last point.
  const needed = layoutTextObject(text, style, spans).width + LEAST_SPARE;
  const box: TextBox = {
    ...place,
    ...((!align || align === 'left' || align === 'justify') && { width: Math.max(place.width, needed) }),
    ...{ family, size, bold, italic, color },
    kind: 'text',
    text,
    ...(align && align !== 'left' && { align }),
    ...(Object.keys(otherStyle).length > 0 && { otherStyle }),
    ...(spans && { spans }),
  };
  return { ...box, text: unbroken(box) };
}

const unbroken = (box: TextBox) => withoutBreaks(box.text, text => linesIn({ ...box, text }).text);

/** Without the ends of lines where its box would break it all the same. `linesOf` gives a text in lines. */
function withoutBreaks(drawn: string, linesOf: (text: string) => string): string {
  const lines = linesOf(drawn);
  return [...drawn.matchAll(/\n/g)].reduce((text, { index }) => {
    const joined = `${text.slice(0, index)} ${text.slice(index + 1)}`;
    return linesOf(joined) === lines ? joined : text;
  }, drawn);
}

export function unbrokenCell(table: TableBox, cell: Cell): string {
  const text = table.cells[cell[0]]?.[cell[1]] ?? '';
  return text.includes('\n') ? withoutBreaks(text, text => linesInCell(table, cell, undefined, text).text) : text;
}

// Texts and shapes that somebody has put on a printed table. They become a part of it: its rows would move away below them.
import type { AddedObject, AddedText } from '../../addedObjects/addedObject';
import { placeText } from '../../addedObjects/placeText';
import { tableOfPart } from '../../addedObjects/textOfPage';
import type { PlainShape } from '../../content/plainShapes';
import { isWithin } from '../../geometry/boxes';
import { centerOf, inflate, intersect, isInRect, type Rect } from '../../geometry/geometry';
import { isStandardFamily } from '../../pdfFonts/standardFonts';
import type { PrintedWord } from '../../text/rewriting/cutZone';
import type { PageGeom } from '../layout/boxObjects';
import { tableBoxes } from '../layout/tableBoxes';
import { asWord, type Part } from './printedTable';

interface OnTable {
  taken: readonly AddedObject[];
  words: readonly PrintedWord[];
  shapes: readonly PlainShape[];
}

/** In points: a rule on the edge of a zone belongs to it. */
const ON_EDGE = 1.5;
/** Of the size of a letter: what stands nearer is one word. */
const LEAST_SPACE = 0.1;

/**
 * Of an upright page. Whatever lies across printed words was meant to, and stays, as do other tables that can be changed.
 * The faces of the texts must be loaded.
 */
export function textsOnTable(
  objects: readonly AddedObject[],
  zone: Rect,
  printed: readonly PrintedWord[],
  geom: PageGeom,
): OnTable {
  const inTables = new Set(tableBoxes(objects, '', geom).flatMap(({ parts }) => parts));
  const boxes = printed.map(({ x, y, width, height }): Rect => [x + 1, y, x + width - 1, y + height / 2]);
  const others = objects.filter(object => !inTables.has(object) && object.rotation === geom.rotation);
  const texts = others.flatMap(object => {
    const words = object.kind === 'text' ? wordsOf(object) : [];
    const isOn = words.every(
      ({ x, y, width, height }) =>
        isInRect(centerOf([x, y, x + width, y + height]), zone) &&
        !boxes.some(box => intersect(box, [x, y, x + width, y + height / 2])),
    );
    return words.length && isOn ? [{ object, words }] : [];
  });
  // What is left of a table that was one.
  const shapes = others.flatMap(object => {
    const isPart = object.kind === 'shape' && !!tableOfPart(object.id) && isWithin(object.rect, inflate(zone, ON_EDGE));
    return isPart ? [object] : [];
  });
  return {
    taken: [...texts.map(({ object }) => object), ...shapes],
    words: texts.flatMap(({ words }) => words),
    shapes: shapes.flatMap(({ rect, fill: color, opacity }) => (color ? { rect, color, opacity } : [])),
  };
}

function wordsOf(text: AddedText): PrintedWord[] {
  const [left, , , top] = text.rect;
  const words: Part[][] = [];
  for (const { text: letters, x, y, width, size: height, style } of placeText(text).runs) {
    const { family: fontName, bold, italic, color } = style;
    const family = isStandardFamily(fontName) ? fontName : 'helvetica';
    const part = {
      text: letters,
      x: left + x,
      y: top - y,
      width,
      height,
      look: { fontName, family, bold, italic, color },
    };
    const last = words.at(-1)?.at(-1);
    const isNext =
      last &&
      Math.abs(part.x - last.x - last.width) < LEAST_SPACE * height &&
      Math.abs(part.y - last.y) < Math.max(height, last.height) / 2;
    if (isNext) words.at(-1)?.push(part);
    else words.push([part]);
  }
  return words.map(parts => (parts.length > 1 ? asWord(parts) : (parts[0] as PrintedWord)));
}

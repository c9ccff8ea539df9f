import type { Rect } from '../../geometry/geometry';
import { type LabelWord, labelIn } from './labels';
import type { PlacedShape } from './shapeFields';

/** In points. */
const ALIGNED = 3;
const NEXT_LINE = 14;
/** From the head of a column to its first amount. */
const NEXT_ROW = 40;

/** "18 500,00" or "18 500", but not the "00" that stand for the cents. */
const AMOUNT = /^(?=.*[1-9])\d[\d\s]*(?:[.,]\d{2}|\s\d{3})$/u;
/** "1", or "1Voir la délibération", but not "1er prénom". */
const NOTE = /^\d{1,2}(?:\p{Lu}|$)/u;

/** Less what the text of the page tells to be no place to write on: parts of letters, rules above notes, tables of amounts. */
export function placesToFill(shapes: readonly PlacedShape[], words: readonly LabelWord[]): PlacedShape[] {
  const ownLabel = ({ isLabelled, labels }: PlacedShape) => (isLabelled ? labels?.[0] : undefined);
  const amounts = shapes.flatMap(shape => {
    const label = ownLabel(shape);
    return label && AMOUNT.test(labelIn(label, words)) ? [label] : [];
  });
  /** It is one, or names the row or the column of one. */
  const isInTable = (label: Rect) =>
    amounts.some(amount => {
      const isOfRow = label[0] <= amount[0] && amount[1] < label[3] && label[1] < amount[3];
      const isOfColumn = amount[0] < label[2] && label[0] < amount[2] && label[1] - amount[3] < NEXT_ROW;
      return isOfRow || (isOfColumn && amount[3] <= label[1]);
    });
  return shapes.filter(shape => {
    const label = ownLabel(shape);
    return !(label && isInTable(label)) && !(shape.kind === 'line' && isPrint(shape.rect, words));
  });
}

function isPrint([left, foot, right]: Rect, words: readonly LabelWord[]) {
  let covered = 0;
  for (const { text, rect } of words) {
    const [x1, y1, x2, y2] = rect;
    const isBelow = y2 <= foot + 1 && y2 > foot - NEXT_LINE;
    if (isBelow && NOTE.test(text) && Math.abs(x1 - left) < ALIGNED) return true;
    if (y1 < foot && foot < y2) covered += Math.max(0, Math.min(right, x2) - Math.max(left, x1));
  }
  return covered > (right - left) / 2;
}

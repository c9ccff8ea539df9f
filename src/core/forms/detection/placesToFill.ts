import type { Rect } from '../../geometry/geometry';
import { type LabelWord, labelIn } from './labels';
import type { PlacedShape } from './shapeFields';

/** In points. */
const ALIGNED = 3;
const NEXT_LINE = 14;
/** From the head of a column to its first amount. */
const NEXT_ROW = 40;

/** "150 €", "18 500,00" or "18 500", but not the "00" that stand for the cents. */
const AMOUNT = /^(?=.*[1-9])\d[\d\s]*(?:[.,]\d{2}|\s\d{3}|(?:[.,]\d+)?\s?(?:\p{Sc}|%|eur(?:os?)?))(?:\s?\p{Sc})?$/iu;
/** "1Voir la délibération", but not "4 chiffres", nor "1er prénom". */
const NOTE = /^\d{1,2}\p{Lu}/u;

/** How far down a letterhead may end, and how far apart lines to write on follow each other at most. */
const [HEAD, FAR_LINE] = [200, 60];
/** Of the width of the text, at least: a rule under a letterhead. */
const WHOLE = 0.9;

/**
 * Less what the text of the page tells to be no place to write on: parts of letters, rules above notes and under
 * letterheads, tables of amounts. `read` may also hold recognised ones, and the top of the page is at 0.
 */
export function placesToFill(
  shapes: readonly PlacedShape[],
  words: readonly LabelWord[],
  read: readonly LabelWord[],
): PlacedShape[] {
  const labelled = shapes.flatMap(({ isLabelled, labels = [] }) => (isLabelled ? labels : []));
  const amounts = labelled.filter(label => AMOUNT.test(labelIn(label, words)));
  /** With what leads to an amount. */
  const rows = labelled.filter(([left, bottom, , top]) =>
    amounts.some(([x, y1, , y2]) => left <= x && y1 < top && bottom < y2),
  );
  const isHead = ([left, bottom, right]: Rect) =>
    rows.some(([x1, , x2, top]) => x1 < right && left < x2 && top <= bottom && bottom - top < NEXT_ROW);
  return shapes.filter(({ kind, rect, isLabelled, labels }) => {
    const label = isLabelled && labels?.[0];
    return (
      !(label && (rows.includes(label) || isHead(label))) &&
      !(kind === 'line' && (isPrint(rect, words) || endsLetterhead(rect, shapes, read)))
    );
  });
}

/** A single line below what the page begins with, as wide as its text. */
function endsLetterhead(rect: Rect, shapes: readonly PlacedShape[], labels: readonly LabelWord[]) {
  const [left, foot, right] = rect;
  const above = labels.filter(({ rect: [, y1] }) => y1 >= foot);
  const nearest = above.toSorted((a, b) => a.rect[1] - b.rect[1] || b.rect[2] - a.rect[2])[0];
  if (foot < -HEAD || !nearest || /[:…]\s*$/.test(nearest.text)) return false;
  const [start, end] = [Math.min(...labels.map(({ rect }) => rect[0])), Math.max(...labels.map(({ rect }) => rect[2]))];
  const isNear = ({ rect: other }: PlacedShape) =>
    other !== rect && other[0] < right && left < other[2] && Math.abs(other[1] - foot) < FAR_LINE;
  return Math.min(right, end) - Math.max(left, start) >= WHOLE * (end - start) && !shapes.some(isNear);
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

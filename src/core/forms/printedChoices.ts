import type { Rect } from '../geometry/geometry';
import type { LabelWord } from './detection/labels';

/** So far a word may stand from its box, in points, and each further one from the last. */
const [FARTHEST, MOST_BETWEEN] = [40, 12];
const LONGEST = 80;

interface Found {
  gap: number;
  text: string;
}

const middleOf = ([, y1, , y2]: Rect) => (y1 + y2) / 2;
const mirrored = ([x1, y1, x2, y2]: Rect): Rect => [-x2, y1, -x1, y2];

function afterBox(box: Rect, fields: readonly Rect[], words: readonly LabelWord[]): Found {
  const isBeside = (rect: Rect) => rect[0] >= box[2] - 2;
  const end = Math.min(...fields.filter(isBeside).map(([left]) => left));
  const beside = words.filter(({ rect }) => isBeside(rect) && rect[0] < end).sort((a, b) => a.rect[0] - b.rect[0]);
  const [first] = beside;
  if (!first || first.rect[0] - box[2] > FARTHEST) return { gap: Infinity, text: '' };
  const line = beside.filter(({ rect }) => Math.abs(middleOf(rect) - middleOf(first.rect)) < 2);
  const last = line.findIndex(({ rect }, at) => rect[0] - (line[at - 1]?.rect ?? rect)[2] > MOST_BETWEEN);
  const own = last < 0 ? line : line.slice(0, last);
  return { gap: first.rect[0] - box[2], text: own.map(({ text }) => text).join(' ') };
}

function beforeBox(box: Rect, fields: readonly Rect[], words: readonly LabelWord[]): Found {
  const reversed = words.map(({ text, rect }) => ({ text, rect: mirrored(rect) }));
  const { gap, text } = afterBox(mirrored(box), fields.map(mirrored), reversed);
  return { gap, text: text.split(' ').reverse().join(' ') };
}

/**
 * What is printed beside the boxes of one question, empty for nothing. On "M ☐ F ☐" the first is no "F": all have their
 * word on the same side, and it is the nearer one.
 */
export function printedChoices(
  boxes: readonly Rect[],
  words: readonly LabelWord[],
  /** Of the whole page: what stands behind another one belongs to that. */
  fields = boxes,
): string[] {
  const found = boxes.map(box => {
    const isLevel = (rect: Rect) => middleOf(rect) > box[1] - 2 && middleOf(rect) < box[3] + 2;
    const line = [fields.filter(isLevel), words.filter(({ rect }) => isLevel(rect))] as const;
    return { after: afterBox(box, ...line), before: beforeBox(box, ...line) };
  });
  const farthest = (side: 'after' | 'before') => Math.max(...found.map(({ [side]: { gap } }) => gap));
  const side = farthest('before') < farthest('after') ? 'before' : 'after';
  return found.map(({ [side]: { text } }) => text.slice(0, LONGEST));
}

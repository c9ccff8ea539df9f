import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { intersect, type Rect } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { PlacedText } from './usePlacedTexts';

/** Of a line: lines that follow each other closely reach a little into each other. */
const COVERED = 0.5;

/** Deleted paragraphs in whose place another text stands now, as what was below them has come up. */
export function replacedTexts(placed: readonly PlacedText[], objects: readonly AddedObject[]): ReadonlySet<TextBlock> {
  const deleted = placed.filter(({ edit }) => edit?.text === '');
  if (!deleted.length) return new Set();
  const present: Rect[] = [
    ...placed.filter(({ edit }) => edit?.text !== '').map(({ box }) => box),
    ...objects.flatMap(object => (object.kind === 'text' ? [object.rect] : [])),
  ];
  const isReplaced = ({ block, box }: PlacedText) =>
    present.some(other => {
      const [x1, y1, x2, y2] = intersect(box, other) ?? [0, 0, 0, 0];
      return Math.min(x2 - x1, y2 - y1) > COVERED * block.fontSize;
    });
  return new Set(deleted.filter(isReplaced).map(({ block }) => block));
}

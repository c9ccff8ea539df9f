import type { EditedText } from '../../../../core/advancedEditor/layout/pageFlow';
import { centerOf, isInRect, normalizeRect, type Point, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import type { PdfWord } from '../../../../core/exports/pages/exportPage';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { wordsInZone } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';

/** In points: words that move together may be rounded apart. */
const SAME_MOVE = 1;

/** How far each word in a zone has gone, which follows the same words as before, or is followed by them. */
function movesIn(words: readonly PdfWord[], now: readonly PdfWord[], [x1, y1, x2, y2]: Rect) {
  const added = now.length - words.length;
  const changes = words.findIndex(({ text }, at) => text !== now[at]?.text);
  return words.flatMap(({ text, x, y, width, height }, at): (Point | undefined)[] => {
    const [middle, high] = [x + width / 2, y + height / 3];
    if (middle < x1 || middle > x2 || high < y1 || high > y2) return [];
    const there = now[changes < 0 || at < changes ? at : at + added];
    return [there?.text === text ? [there.x - x, there.y - y] : undefined];
  });
}

/** Nothing unless all of them have gone together. */
export function commonMove(words: readonly PdfWord[], now: readonly PdfWord[], zone: Rect): Point | undefined {
  const moves = movesIn(words, now, zone);
  const [first] = moves;
  const isOne = moves.every(move => first && move && Math.hypot(move[0] - first[0], move[1] - first[1]) < SAME_MOVE);
  return isOne ? first : undefined;
}

/**
 * How far what lies on words of corrected paragraphs goes with them, because something was typed before: by its place.
 * Where they are parted, it goes with the first. `before` is the page without what was changed.
 */
export async function wordMoves(
  source: DocumentSource,
  page: PageRef,
  before: PageRef | undefined,
  blocks: readonly TextBlock[],
  zones: readonly Rect[],
  [now, old]: readonly [EditedText, EditedText],
): Promise<ReadonlyMap<string, Point>> {
  const moves = new Map<string, Point>();
  const former = new Set(before?.textEdits.map(edit => JSON.stringify(edit)));
  for (const edit of before && zones.length ? page.textEdits : []) {
    const block = blocks.find(({ key }) => key === edit.id);
    const box = now.boxes.get(edit.id);
    if (!before || !block || !box || former.has(JSON.stringify(edit))) continue;
    const stood = old.boxes.get(edit.id) ?? block.bbox;
    const own = zones.filter(zone => isInRect(centerOf(normalizeRect(...zone)), stood));
    if (!own.length) continue;
    const [words, wordsNow] = await Promise.all([wordsInZone(source, before, stood), wordsInZone(source, page, box)]);
    for (const zone of own) {
      const move = movesIn(words ?? [], wordsNow ?? [], normalizeRect(...zone)).find(Boolean);
      if (move && Math.hypot(...move) > 0.01) moves.set(String(zone), move);
    }
  }
  return moves;
}

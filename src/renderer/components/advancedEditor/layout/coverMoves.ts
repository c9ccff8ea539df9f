import type { EditedText } from '../../../../core/advancedEditor/layout/pageFlow';
import { moveRect, type Point, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import type { PdfWord } from '../../../../core/exports/pages/exportPage';
import type { CoveredText } from '../../../../core/pageObjects/coveredTexts';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { wordsInZone } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';

/** In points: words that move together may be rounded apart. */
const SAME_MOVE = 1;

/**
 * How far the words under a black box have gone because something was typed before them: by their covers. `before` is the
 * page without what was changed.
 */
export async function coverMoves(
  source: DocumentSource,
  page: PageRef,
  before: PageRef | undefined,
  blocks: readonly TextBlock[],
  covered: readonly CoveredText[],
  [now, old]: readonly [EditedText, EditedText],
): Promise<ReadonlyMap<string, Point>> {
  const moves = new Map<string, Point>();
  const former = new Set(before?.textEdits.map(edit => JSON.stringify(edit)));
  for (const edit of before ? page.textEdits : []) {
    const block = blocks.find(({ key }) => key === edit.id);
    const box = now.boxes.get(edit.id);
    if (!before || !block || !box || former.has(JSON.stringify(edit))) continue;
    const [own, elsewhere] = [new Map<string, Rect>(), new Set<string>()];
    const runs = new Set(block.runs);
    for (const { run, cover } of covered) {
      if (runs.has(run)) own.set(String(cover), cover);
      else elsewhere.add(String(cover));
    }
    // One that also lies on another text stays with that.
    const covers = [...own].filter(([key]) => !elsewhere.has(key));
    if (!covers.length) continue;
    const [words, wordsNow] = await Promise.all([
      wordsInZone(source, before, old.boxes.get(edit.id) ?? block.bbox),
      wordsInZone(source, page, box),
    ]);
    for (const [key, cover] of covers) {
      const by = before.movedRules?.find(({ zone }) => String(zone) === key)?.by ?? [0, 0];
      const move = commonMove(words ?? [], wordsNow ?? [], moveRect(cover, by));
      if (move) moves.set(key, move);
    }
  }
  return moves;
}

/** Of the words in a zone, which follow the same words as before, or are followed by them. */
function commonMove(words: readonly PdfWord[], now: readonly PdfWord[], [x1, y1, x2, y2]: Rect): Point | undefined {
  const added = now.length - words.length;
  const changes = words.findIndex(({ text }, at) => text !== now[at]?.text);
  const moves = words.flatMap(({ text, x, y, width, height }, at): (Point | undefined)[] => {
    const [middle, high] = [x + width / 2, y + height / 3];
    if (middle < x1 || middle > x2 || high < y1 || high > y2) return [];
    const there = now[changes < 0 || at < changes ? at : at + added];
    return [there?.text === text ? [there.x - x, there.y - y] : undefined];
  });
  const [first] = moves;
  const isOne = moves.every(move => first && move && Math.hypot(move[0] - first[0], move[1] - first[1]) < SAME_MOVE);
  return isOne ? first : undefined;
}

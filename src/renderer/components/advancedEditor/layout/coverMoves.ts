import type { PageRef } from '../../../../core/document/pageRef';
import { moveRect, type Point, type Rect } from '../../../../core/geometry/geometry';
import type { CoveredText } from '../../../../core/pageObjects/coveredTexts';
import { commonMove } from '../../../pdf/editing/followWords';
import type { CorrectedText } from './wordMoves';

/**
 * How far the words under a black box have gone because something was typed before them: by their covers. `movedBefore`
 * tells how far some of these had gone when the editor was opened.
 */
export async function coverMoves(
  texts: readonly CorrectedText[],
  covered: readonly CoveredText[],
  movedBefore: PageRef['movedRules'] = [],
): Promise<ReadonlyMap<string, Point>> {
  const moves = new Map<string, Point>();
  for (const { block, words } of texts) {
    const [own, elsewhere] = [new Map<string, Rect>(), new Set<string>()];
    const runs = new Set(block.runs);
    for (const { run, cover } of covered) {
      if (runs.has(run)) own.set(String(cover), cover);
      else elsewhere.add(String(cover));
    }
    // A cover that also lies on another text stays with that.
    const covers = [...own].filter(([key]) => !elsewhere.has(key));
    if (!covers.length) continue;
    const [before, now] = await words();
    for (const [key, cover] of covers) {
      const by = movedBefore.find(({ zone }) => String(zone) === key)?.by ?? [0, 0];
      const move = commonMove(before, now, moveRect(cover, by));
      if (move) moves.set(key, move);
    }
  }
  return moves;
}

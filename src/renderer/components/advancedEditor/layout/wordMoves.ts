import type { EditedText } from '../../../../core/advancedEditor/layout/standing';
import type { PageRef } from '../../../../core/document/pageRef';
import type { PdfWord } from '../../../../core/exports/pages/exportPage';
import { centerOf, isInRect, normalizeRect, type Point, type Rect } from '../../../../core/geometry/geometry';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import {
  type ChangedText,
  changedText,
  commonMove,
  followZones,
  placesOfAdded,
} from '../../../pdf/editing/followWords';
import type { DocumentSource } from '../../../pdf/opening/source';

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

/** A paragraph that has been corrected since the editor was opened. */
export interface CorrectedText extends ChangedText {
  block: TextBlock;
}

/** `before` is the page without what was changed. */
export function correctedTexts(
  source: DocumentSource,
  page: PageRef,
  before: PageRef | undefined,
  blocks: readonly TextBlock[],
  [now, old]: readonly [EditedText, EditedText],
): CorrectedText[] {
  if (!before) return [];
  const former = new Set(before.textEdits.map(edit => JSON.stringify(edit)));
  return page.textEdits.flatMap(edit => {
    const block = blocks.find(({ key }) => key === edit.id);
    const box = now.boxes.get(edit.id);
    if (!block || !box || former.has(JSON.stringify(edit))) return [];
    const stood = old.boxes.get(edit.id) ?? block.bbox;
    return { block, ...changedText(source, [before, page], [stood, box]) };
  });
}

/**
 * How far what lies on words of corrected paragraphs goes with them, because something was typed before: by its place.
 * Where they are parted, it goes with the first.
 */
export const wordMoves = (texts: readonly CorrectedText[], zones: readonly Rect[]) =>
  movesBy(texts, zones, (before, now, zone) => movesIn(before, now, zone).find(Boolean));

/** The same for marks for redaction, which go along only where all of their words have gone together. */
export const markMoves = (texts: readonly CorrectedText[], zones: readonly Rect[]) => movesBy(texts, zones, commonMove);

/** Where the words of the other marks stand now, which have not gone together: some are in another line, or have left. */
export async function markPlaces(
  texts: readonly CorrectedText[],
  zones: readonly Rect[],
  moves: ReadonlyMap<string, Point>,
) {
  const places = new Map<string, readonly Rect[]>();
  const gone: string[] = [];
  const others = zones.filter(zone => !moves.has(String(zone)));
  for (const text of texts) {
    const found = await followZones(text, others);
    for (const [zone, there] of found.places) places.set(String(zone), there);
    gone.push(...found.gone);
  }
  return { places, gone };
}

/** Where marked words have been pasted, by the keys of the texts. */
export async function pastedWords(texts: readonly CorrectedText[], sought: readonly string[]) {
  const places = new Map<string, readonly Rect[]>();
  if (sought.length)
    for (const { block, words } of texts) places.set(block.key, placesOfAdded(...(await words()), sought));
  return places;
}

async function movesBy(
  texts: readonly CorrectedText[],
  zones: readonly Rect[],
  moveOf: typeof commonMove,
): Promise<ReadonlyMap<string, Point>> {
  const moves = new Map<string, Point>();
  for (const { stood, words } of texts) {
    const own = zones.filter(zone => isInRect(centerOf(normalizeRect(...zone)), stood));
    if (!own.length) continue;
    const [before, now] = await words();
    for (const zone of own) {
      const move = moveOf(before, now, normalizeRect(...zone));
      if (move && Math.hypot(...move) > 0.01) moves.set(String(zone), move);
    }
  }
  return moves;
}

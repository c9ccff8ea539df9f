import type { PageRef } from '../../../core/document/pageRef';
import { intersect, normalizeRect, type Rect } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { DocumentSource } from '../opening/source';
import { editBox, editOf, wordsInZone } from './pageEditing';

/** In points: less of a word tells none of its letters. */
const LEAST_SEEN = 1;

/** How much of a word reaches out of a zone. */
function seenBeside({ x, width }: { x: number; width: number }, zone: Rect) {
  const [left, , right] = normalizeRect(...zone);
  return Math.max(0, left - x) + Math.max(0, x + width - right);
}

/**
 * Where texts stand, by their keys, of which words have left the zones that are to be redacted: what is typed before them
 * puts them elsewhere. `before` is the page without what was changed, `boxes` tells where its corrected texts stand now,
 * and `isFollowed` whether each word of a zone is known to be marked where it is now.
 */
export async function baredTexts(
  source: DocumentSource,
  page: PageRef,
  before: PageRef | undefined,
  blocks: readonly TextBlock[],
  boxes: ReadonlyMap<string, Rect>,
  isFollowed = (_: Rect) => false,
): Promise<ReadonlyMap<string, Rect>> {
  const bared = new Map<string, Rect>();
  if (!before || !page.redactions.length) return bared;
  const changed = blocks.flatMap(block => {
    const [was, is] = [editOf(before, block), editOf(page, block)];
    // Without an edit it is again as the file has it.
    const [text, box] = is ? [is.text, boxes.get(is.id)] : [block.flowText, block.bbox];
    return text && box && JSON.stringify(was) !== JSON.stringify(is) ? { block, was, text, box } : [];
  });
  if (!changed.length) return bared;
  const formerBoxes = await Promise.all(
    changed.map(({ block, was }) => (was ? editBox(source, before.pageIndex, was) : block.bbox)),
  );
  for (const zone of page.redactions) {
    if (isFollowed(zone)) continue;
    const [hidden = [], stillHidden = []] = await Promise.all([
      wordsInZone(source, before, zone),
      wordsInZone(source, page, zone),
    ]);
    const words = [...hidden];
    for (const word of stillHidden) {
      const at = words.findIndex(
        was => was.text === word.text && seenBeside(word, zone) < seenBeside(was, zone) + LEAST_SEEN,
      );
      if (at >= 0) words.splice(at, 1);
    }
    const left = words.map(({ text }) => text);
    for (const [at, { block, text, box }] of changed.entries()) {
      const former = formerBoxes[at];
      if (!former || !intersect(former, zone)) continue;
      // Words that run in another direction aren't told.
      if (block.angle || left.some(word => text.includes(word))) bared.set(block.key, box);
    }
  }
  return bared;
}

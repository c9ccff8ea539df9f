/*
 * Gives a page with its texts pushed as its flow says, and tells the edit boxes that were only
 * moved where they are now.
 */
import { pushedPage } from '../../../../core/advancedEditor/layout/flowedPages';
import type { PageRef } from '../../../../core/document/pageRef';
import { moveRect } from '../../../../core/geometry/geometry';
import { isMoveOnlyStyle } from '../../../../core/textStyle/editStyle';
import { tellEditBox } from '../../../pdf/editing/pageEditing';
import type { FlowedPage } from '../../../state/advancedEditor/textFlow';

/** A page stays the same record as long as it and its flow do. */
const pushed = new WeakMap<FlowedPage, { page: PageRef; result: PageRef }>();

export function push(page: PageRef, flowed: FlowedPage | undefined): PageRef {
  if (!flowed) return page;
  const known = pushed.get(flowed);
  // Both records are compared by identity; another page record with the same flow replaces the one
  // entry kept for it, and the boxes are told again.
  if (known?.page === page) return known.result;
  const result = pushedPage(page, flowed.flow, flowed.onPage);
  pushed.set(flowed, { page, result });
  tellBoxes(result, flowed);
  return result;
}

/** Of those that are only pushed: there may be hundreds. */
function tellBoxes({ textEdits }: PageRef, { flow }: FlowedPage) {
  const places = new Map(flow.places.map(place => [place.block.key, place]));
  for (const edit of textEdits) {
    const place = places.get(edit.id);
    // An edit with changed text, its own character styles, a width or more than a move in its
    // style is passed over.
    if (place && edit.text === place.block.flowText && isMoveOnlyStyle(edit.style) && !edit.charStyles && !edit.width)
      tellEditBox(edit, moveRect(place.from, place.by));
  }
}

// What stands on a text, beside it or between two goes where that goes: see `companions`.

import { tableOfPart } from '../../addedObjects/textOfPage';
import type { Annotation } from '../../comments/annotation';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import { isShownByFile } from '../../comments/takenComment';
import type { PageLinks } from '../../document/fileLinks';
import { changePage, type Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { withFields } from '../../forms/fields/changeFields';
import type { FormField } from '../../forms/fields/formField';
import { moveRect, type Point, type Rect } from '../../geometry/geometry';
import { setNewLinks, takeLink } from '../../opening/pageEdits';
import { addNewRedactions, replaceRedactions } from '../../redaction/zones';
import { flowingObjects } from './arrivedTexts';
import type { PageFlow } from './pageFlow';
import { downwards } from './standing';

/** What the record of a page doesn't tell as long as nobody has changed it. */
export interface OnPage {
  links: PageLinks;
  fields: readonly FormField[];
  /** How far links go within their paragraph, because something was typed before them: by their places. */
  within?: ReadonlyMap<string, Point>;
  /** The pieces of marks whose words stand elsewhere in their paragraph, and what takes their places. */
  pieces?: ReadonlyMap<Rect, readonly Rect[]>;
  /** The same for zones to redact whose words have all gone together. */
  zoneMoves?: ReadonlyMap<string, Point>;
  /** Where the words of other zones stand now, which a new line has parted or joined. */
  zonePlaces?: ReadonlyMap<string, readonly Rect[]>;
  /** The same for marked words that were cut out of a text and pasted into one of these, by its key. */
  pasted?: ReadonlyMap<string, readonly Rect[]>;
  /**
   * Texts with words that no longer lie under the zones that hid them, by their keys: where they stand unless something
   * pushes them.
   */
  bared?: ReadonlyMap<string, Rect>;
}

type MoveOf = (rect: Rect) => Point | undefined;

/** A marked text can belong to several paragraphs. */
function movedComment(comment: Annotation, moveOf: MoveOf, pieces: OnPage['pieces']): Annotation {
  if (!('quads' in comment)) {
    const by = moveOf(annotationBounds(comment));
    return by?.some(Boolean) ? translateAnnotation(comment, ...by) : comment;
  }
  const moves = comment.quads.map(moveOf);
  if (!moves.some(by => by?.some(Boolean)) && !comment.quads.some(quad => pieces?.has(quad))) return comment;
  const quads = comment.quads.flatMap((quad, at) =>
    (pieces?.get(quad) ?? [quad]).map(piece => moveRect(piece, moves[at] ?? [0, 0])),
  );
  return { ...comment, quads };
}

const changed = <Item>(before: readonly Item[], change: (item: Item) => Item) => {
  const after = before.map(change);
  return after.some((item, at) => item !== before[at]) ? after : before;
};

export function carryAlong(
  page: PageRef,
  flow: PageFlow,
  { links, fields, bared, pasted, within, pieces, zoneMoves, zonePlaces }: OnPage,
): PageRef {
  const { alongText, withinPage } = flow.companions;
  const withText: MoveOf = zone => alongText(zone)?.by;
  const withWords =
    (moves: OnPage['within']): MoveOf =>
    zone => {
      const [by, along] = [withText(zone), moves?.get(String(zone))];
      return along ? [along[0] + (by?.[0] ?? 0), along[1] + (by?.[1] ?? 0)] : by;
    };
  const moveOf = withWords(within);
  const moveOfZone = withWords(zoneMoves);
  const moving =
    (moveOf: MoveOf) =>
    <Item extends { rect: Rect }>(item: Item): Item => {
      const by = moveOf(item.rect);
      return by?.some(Boolean) ? { ...item, rect: moveRect(item.rect, by) } : item;
    };
  const moved = moving(moveOf);
  const annotations = changed(page.annotations, comment =>
    movedComment(comment, isShownByFile(comment, page) ? withinPage : moveOf, pieces),
  );
  const redactions = changed(page.redactions, zone => {
    const by = moveOfZone(zone);
    return by?.some(Boolean) ? moveRect(zone, by) : zone;
  });
  const { flows } = flowingObjects(flow);
  const objects = changed(page.objects, object => {
    const by = flow.boxes.get(tableOfPart(object.id) ?? '')?.by;
    if (by) return by.some(Boolean) ? { ...object, rect: moveRect(object.rect, by) } : object;
    return flows(object) ? object : moved(object);
  });
  const isSame = annotations === page.annotations && redactions === page.redactions && objects === page.objects;
  let pages: Pages = [isSame ? page : { ...page, annotations, redactions, objects }];
  for (const [at, zone] of page.redactions.entries()) {
    const rects = zonePlaces?.get(String(zone))?.map(place => moveRect(place, withText(zone) ?? [0, 0]));
    if (rects) pages = replaceRedactions(pages, page.id, redactions.slice(at, at + 1), rects);
  }
  // A zone on one word hides all of the text, rather than another word.
  const hidden = flow.blocks.flatMap(block => {
    const box = bared?.get(block.key);
    return [...(box ? [box] : []), ...(pasted?.get(block.key) ?? [])].map(rect =>
      moveRect(rect, downwards(block, flow.pushed.get(block.key) ?? 0)),
    );
  });
  if (hidden.length) pages = addNewRedactions(pages, page.id, hidden);
  const own = changed(links.links, moved);
  if (own !== links.links) pages = setNewLinks(pages, page.id, own, links.read);
  for (const { link, ...taken } of links.foreign) {
    if (!moveOf(link.rect)?.some(Boolean)) continue;
    pages = changePage(takeLink(pages, page.id, taken, link), page.id, ({ newLinks }) => ({
      newLinks: newLinks.map(own => (own.id === link.id ? moved(own) : own)),
    }));
  }
  // A field can't leave its page.
  const movedFields = fields.map(moving(withinPage)).filter((field, at) => field !== fields[at]);
  if (movedFields.length) pages = withFields(pages, new Map([[page.id, movedFields]]));
  return pages[0] ?? page;
}

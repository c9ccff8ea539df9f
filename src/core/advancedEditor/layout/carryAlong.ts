// What lies on a text goes where that goes: comments, links, form fields and zones to be redacted.
import type { Annotation } from '../../comments/annotation';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import type { PageLinks } from '../../document/fileLinks';
import { changePage, type Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { withFields } from '../../forms/fields/changeFields';
import type { FormField } from '../../forms/fields/formField';
import {
  centerOf,
  inflate,
  moveRect,
  normalizeRect,
  type Point,
  type Rect,
  shareInside,
} from '../../geometry/geometry';
import { setNewLinks, takeLink } from '../../opening/pageEdits';
import { addNewRedactions } from '../../redaction/zones';
import { moveInRows, placeInFile } from './movedRows';
import type { PageFlow, PlacedParagraph } from './pageFlow';
import { downwards } from './standing';

/** What the record of a page doesn't tell as long as nobody has changed it. */
export interface OnPage {
  links: PageLinks;
  fields: readonly FormField[];
  /** How far links and marked words go within their paragraph, because something was typed before them: by their places. */
  within?: ReadonlyMap<string, Point>;
  /**
   * Texts with words that no longer lie under the zones that hid them, by their keys: where they stand unless something
   * pushes them.
   */
  bared?: ReadonlyMap<string, Rect>;
}

/** Of its own area: what lies mostly beside a text doesn't belong to it. */
const LEAST_SHARE = 0.1;
const HALF = 0.5;

/** How far the text under a zone has moved. Nothing where there is none, or where it stands as it did. */
function moveUnder({ places, drawings, leaving }: PageFlow, leaves = true) {
  const isLeaving = new Set(leaving.map(({ block }) => block));
  return (corners: Rect): Point | undefined => {
    const zone = inflate(normalizeRect(...corners), 0.01);
    let under: PlacedParagraph | undefined;
    let most = LEAST_SHARE;
    for (const place of places) {
      const share = shareInside(zone, place.from);
      if (share >= most) [under, most] = [place, share];
    }
    // An empty cell of a table, or a picture.
    if (!under) {
      const drawing = drawings.find(({ from, leaves }) => !leaves && shareInside(zone, from) > HALF);
      return drawing && moveInRows(placeInFile(centerOf(zone), drawing), drawing);
    }
    if (isLeaving.has(under.block)) return leaves ? under.by : undefined;
    return under.by.some(length => length !== 0) ? under.by : undefined;
  };
}

type MoveUnder = ReturnType<typeof moveUnder>;

/** A marked text can belong to several paragraphs. */
function movedComment(comment: Annotation, moveOf: MoveUnder): Annotation {
  if (!('quads' in comment)) {
    const by = moveOf(annotationBounds(comment));
    return by ? translateAnnotation(comment, ...by) : comment;
  }
  const moves = comment.quads.map(moveOf);
  return moves.some(Boolean)
    ? { ...comment, quads: comment.quads.map((quad, at) => moveRect(quad, moves[at] ?? [0, 0])) }
    : comment;
}

const changed = <Item>(before: readonly Item[], change: (item: Item) => Item) => {
  const after = before.map(change);
  return after.some((item, at) => item !== before[at]) ? after : before;
};

export function carryAlong(page: PageRef, flow: PageFlow, { links, fields, bared, within }: OnPage): PageRef {
  const withText = moveUnder(flow);
  const moveOf: MoveUnder = zone => {
    const [by, along] = [withText(zone), within?.get(String(zone))];
    return along ? [along[0] + (by?.[0] ?? 0), along[1] + (by?.[1] ?? 0)] : by;
  };
  const moving =
    (moveOf: MoveUnder) =>
    <Item extends { rect: Rect }>(item: Item): Item => {
      const by = moveOf(item.rect);
      return by?.some(Boolean) ? { ...item, rect: moveRect(item.rect, by) } : item;
    };
  const moved = moving(moveOf);
  const annotations = changed(page.annotations, comment => movedComment(comment, moveOf));
  const redactions = changed(page.redactions, zone => {
    const by = withText(zone);
    return by ? moveRect(zone, by) : zone;
  });
  let pages: Pages = [{ ...page, annotations, redactions }];
  // A zone on one word hides all of the text, rather than another word.
  const hidden = flow.blocks.flatMap(block => {
    const box = bared?.get(block.key);
    return box ? [moveRect(box, downwards(block, flow.pushed.get(block.key) ?? 0))] : [];
  });
  if (hidden.length) pages = addNewRedactions(pages, page.id, hidden);
  const own = changed(links.links, moved);
  if (own !== links.links) pages = setNewLinks(pages, page.id, own, links.read);
  for (const { link, ...taken } of links.foreign) {
    if (!moveOf(link.rect)) continue;
    pages = changePage(takeLink(pages, page.id, taken, link), page.id, ({ newLinks }) => ({
      newLinks: newLinks.map(own => (own.id === link.id ? moved(own) : own)),
    }));
  }
  // A field can't leave its page.
  const under = moveUnder(flow, false);
  const movedFields = fields
    .map(moving(rect => under(rect) ?? flow.fields.get(String(rect))))
    .filter((field, at) => field !== fields[at]);
  if (movedFields.length) pages = withFields(pages, new Map([[page.id, movedFields]]));
  return pages[0] ?? page;
}

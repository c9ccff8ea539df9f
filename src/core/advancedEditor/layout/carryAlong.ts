// What lies on a text goes where that goes: comments, links, form fields and zones to be redacted.
import type { Annotation } from '../../comments/annotation';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import { areaOf, intersect, moveRect, type Point, type Rect } from '../../document/geometry';
import { setNewLinks, takeLink } from '../../document/pageEdits';
import type { PageRef } from '../../document/pageRef';
import { withFields } from '../../forms/fields/changeFields';
import type { FormField } from '../../forms/fields/formField';
import type { PageLinks } from '../../links/fileLinks';
import type { PageFlow } from './pageFlow';

/** What the record of a page doesn't tell as long as nobody has changed it. */
export interface OnPage {
  links: PageLinks;
  fields: readonly FormField[];
}

/** Of its own area: what lies mostly beside a text doesn't belong to it. */
const LEAST_SHARE = 0.1;
const STILL: Point = [0, 0];

/** How far the text under a zone has moved: nothing where there is none, or it stays on its page as it is. */
function moveUnder({ places, leaving }: PageFlow) {
  const left = new Set(leaving.map(({ block }) => block));
  return (zone: Rect): Point | undefined => {
    const under = places
      .map(place => ({ ...place, shared: intersect(zone, place.from) }))
      .map(place => ({ ...place, share: place.shared ? areaOf(place.shared) / Math.max(0.01, areaOf(zone)) : 0 }))
      .sort((a, b) => b.share - a.share)[0];
    if (!under || under.share < LEAST_SHARE) return undefined;
    return under.by !== STILL && (under.by[0] || under.by[1] || left.has(under.block)) ? under.by : undefined;
  };
}

type MoveUnder = ReturnType<typeof moveUnder>;

function movedComment(comment: Annotation, moveOf: MoveUnder): Annotation {
  if ('quads' in comment) {
    const quads = comment.quads.map(quad => moveRect(quad, moveOf(quad) ?? STILL));
    return String(quads) === String(comment.quads) ? comment : { ...comment, quads };
  }
  const by = moveOf(annotationBounds(comment));
  return by && (by[0] || by[1]) ? translateAnnotation(comment, ...by) : comment;
}

/** The page's record stays the same one where nothing moves. */
export function carryAlong(page: PageRef, flow: PageFlow, { links, fields }: OnPage): PageRef {
  const moveOf = moveUnder(flow);
  const annotations = page.annotations.map(comment => movedComment(comment, moveOf));
  const redactions = page.redactions.map(zone => moveRect(zone, moveOf(zone) ?? STILL));
  const isMoved = <Item>(items: readonly Item[], before: readonly Item[]) =>
    items.some((item, at) => String(item) !== String(before[at]) || (typeof item === 'object' && item !== before[at]));
  const carried: PageRef = {
    ...page,
    ...(isMoved(annotations, page.annotations) && { annotations }),
    ...(String(redactions) !== String(page.redactions) && { redactions }),
  };

  const placed = <Item extends { rect: Rect }>(item: Item): Item => {
    const by = moveOf(item.rect);
    return by ? { ...item, rect: moveRect(item.rect, by) } : item;
  };
  let pages: readonly PageRef[] = [carried];
  for (const { link, ...taken } of links.foreign)
    if (moveOf(link.rect)) pages = takeLink(pages, page.id, taken, placed(link));
  const own = links.links.map(placed);
  if (own.some((link, at) => link !== links.links[at])) {
    const takenNow = (pages[0] as PageRef).newLinks.slice(page.newLinks.length);
    pages = setNewLinks(pages, page.id, [...own, ...takenNow], links.read);
  }
  const moved = fields.map(placed).filter((field, at) => field !== fields[at]);
  if (moved.length) pages = withFields(pages, new Map([[page.id, moved]]));

  const [result = page] = pages;
  const isSame = Object.keys(result).every(key => Reflect.get(result, key) === Reflect.get(page, key));
  return isSame ? page : result;
}

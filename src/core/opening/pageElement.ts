import { type AddedObject, newObjectId, translateObject } from '../addedObjects/addedObject';
import type { Annotation } from '../comments/annotation';
import { adoptComment, copyComment, withoutOrigin } from '../comments/copyComment';
import { annotationBounds } from '../comments/shape/bounds';
import { translateAnnotation, turnAnnotation } from '../comments/shape/changeShape';
import type { Pages } from '../document/pageList';
import { applyLinear, type Point, type Rect, transformRect, vectorBetween } from '../geometry/geometry';
import { turnMatrix, visualSize, zoneAt } from '../geometry/viewGeometry';
import { addAnnotation, addObject, removeAnnotation, removeObject } from './pageEdits';

/** One thing that can be taken from a page to another: a comment, or what the editor has added. */
export type PageElement = { kind: 'annotation'; value: Annotation } | { kind: 'object'; value: AddedObject };

export const elementBounds = ({ kind, value }: PageElement): Rect =>
  kind === 'annotation' ? annotationBounds(value) : value.rect;

/** What brings its middle to a point, or as near to it as the whole of it stays on the visible page. */
export function placementOffset(bounds: Rect, at: Point, view: Rect): Point {
  const [x, y] = zoneAt(at, visualSize(bounds, 0), 0, view);
  return vectorBetween([bounds[0], bounds[1]], [x, y]);
}

/** "copy" is a new one beside its model, "foreign" comes from another document. */
export type Fresh = 'copy' | 'foreign';

export function shiftedElement({ kind, value }: PageElement, dx: number, dy: number, fresh?: Fresh): PageElement {
  if (kind === 'object') {
    const object = translateObject(value, dx, dy);
    return { kind, value: fresh ? { ...object, id: newObjectId() } : object };
  }
  const comment = translateAnnotation(value, dx, dy);
  if (!fresh) return { kind, value: comment };
  return { kind, value: fresh === 'copy' ? copyComment(comment) : adoptComment(comment) };
}

function turnedElement(element: PageElement, turn: number): PageElement {
  const { kind, value } = element;
  if (kind === 'annotation') return { kind, value: turnAnnotation(value, turn) };
  const rect = transformRect(turnMatrix(turn), value.rect);
  return { kind, value: { ...value, rect, rotation: (value.rotation + turn + 360) % 360 } };
}

/** Where something is dropped on a page. */
export interface Landing {
  /** Under the pointer. */
  at: Point;
  /** From the middle of the element to where it was grabbed, on its first page. */
  grab: Point;
  /** The page is turned by so much more than the first one: 0, or quarter turns in either direction. */
  turn: number;
  /** What is seen of the page. */
  view: Rect;
}

/** The element as it was seen, where it was dropped. */
export function landedElement(element: PageElement, { at, grab, turn, view }: Landing, fresh?: Fresh): PageElement {
  const turned = turn ? turnedElement(element, turn) : element;
  const [x, y] = applyLinear(turnMatrix(turn), grab);
  const [dx, dy] = placementOffset(elementBounds(turned), [at[0] - x, at[1] - y], view);
  return shiftedElement(turned, dx, dy, fresh);
}

/** On top of all others. It leaves the page `fromPageId`, if one is given. */
export function placeElement(pages: Pages, { kind, value }: PageElement, toPageId: string, fromPageId?: string): Pages {
  if (kind === 'object') {
    const left = fromPageId === undefined ? pages : removeObject(pages, fromPageId, value.id);
    return addObject(left, toPageId, value);
  }
  const left = fromPageId === undefined ? pages : removeAnnotation(pages, fromPageId, value.id);
  return addAnnotation(left, toPageId, toPageId === fromPageId ? value : withoutOrigin(value));
}

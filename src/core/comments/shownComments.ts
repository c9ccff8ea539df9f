import type { PageRef } from '../document/pageRef';
import { IDENTITY, intersect, type Matrix, type Rect } from '../geometry/geometry';
import type { Annotation, TextMark } from './annotation';
import { annotationBounds } from './shape/bounds';
import { fillOf } from './shape/fill';
import { keptLook, type TakenComment } from './takenComment';

/** How comments are shown. Sets hold comment ids. */
export interface WayOfShowing {
  /** Plain notes are cards, and no icons. */
  cards?: boolean;
  /** When given, no other comments are shown. */
  only?: ReadonlySet<string> | null;
  none?: boolean;
  /** A gesture or an editor shows them in its own way. */
  held?: ReadonlySet<string> | null;
  /** Annotations that will be in the picture again, and are not yet: a layer draws them meanwhile. */
  coming?: ReadonlySet<string>;
  /** Where layers below the comments draw fields and added objects, and which fields the picture leaves out. */
  fields?: { rects: readonly Rect[]; without: readonly string[] };
}

/** The look that an annotation of the file has, and what leads it to where it is shown. */
export interface OwnLook {
  annotationId: string;
  placing: Matrix;
}

export interface DrawnComment {
  comment: Annotation;
  /** Absent for one that is drawn in our way. */
  look?: OwnLook | undefined;
}

export interface ShownComments {
  /** The annotations that the page's picture leaves out, by their `objectId`. */
  without: readonly string[];
  /** Highlights that colour the picture itself: text is read through them. */
  marks: readonly TextMark[];
  /** What a layer draws over the picture, from the bottom to the top. */
  drawn: readonly DrawnComment[];
}

type Commented = Pick<PageRef, 'annotations' | 'takenComments' | 'foreignRedactions'>;

/** Keys of thousands of comments take too long to be compared at each change of one of them. */
const looks = new WeakMap<Annotation, { taken: TakenComment; look: OwnLook | undefined }>();

function lookOf(comment: Annotation, taken: TakenComment) {
  const known = looks.get(comment);
  if (known?.taken === taken) return known.look;
  const placing = keptLook(comment, taken);
  const look = placing && { annotationId: taken.annotationId, placing };
  looks.set(comment, { taken, look });
  return look;
}

/** Of a comment of the page, also while it is being changed. Nothing for one that is drawn in our way. */
export function ownLook(comment: Annotation, { takenComments }: Commented) {
  const taken = takenComments?.find(({ index }) => index === comment.origin);
  return taken && lookOf(comment, taken);
}

/** A note that one only reads: it carries no file. */
export const isPlainNote = (comment: Annotation) => comment.kind === 'note' && !comment.attachment;

/** What of a page's comments its picture shows, and what a layer draws instead. */
export function shownComments(
  page: Commented,
  { cards, only, none, held, coming, fields }: WayOfShowing,
): ShownComments {
  const taken = new Map(page.takenComments?.map(taken => [taken.index, taken]));
  const inPicture = new Set<number>();
  const drawn: DrawnComment[] = [];
  const covers = fields?.rects ?? [];
  for (const comment of page.annotations) {
    if (none || held?.has(comment.id) || (only && !only.has(comment.id))) continue;
    const origin = comment.origin === undefined ? undefined : taken.get(comment.origin);
    const look = origin && lookOf(comment, origin);
    const isCard = cards && isPlainNote(comment);
    const isInPicture = look && !isCard && look.placing === IDENTITY && !liesOn(comment, covers);
    if (origin && isInPicture) inPicture.add(origin.index);
    if (!isInPicture || coming?.has(look.annotationId)) drawn.push({ comment, look: isCard ? undefined : look });
  }
  const without = [...taken.values()].flatMap(({ index, annotationId, shownNotes = [] }) =>
    inPicture.has(index) ? shownNotes : [annotationId, ...shownNotes],
  );
  // A layer shows them as it shows the document's own zones.
  const redactions = page.foreignRedactions?.flatMap(({ annotationId }) => annotationId ?? []) ?? [];
  return { without: [...without, ...redactions, ...(fields?.without ?? [])], ...splitMarks(drawn, covers) };
}

function liesOn(comment: Annotation, covers: readonly Rect[]) {
  if (covers.length === 0) return false;
  const bounds = annotationBounds(comment);
  return covers.some(cover => intersect(bounds, cover));
}

/** A highlight stays among the comments if it lies on one that covers the page, and would not be seen below it. */
function splitMarks(all: readonly DrawnComment[], covered: readonly Rect[]): Pick<ShownComments, 'marks' | 'drawn'> {
  const covers = [...covered];
  const marks: TextMark[] = [];
  const drawn = all.filter(({ comment, look }) => {
    if (comment.kind === 'highlight' && !look) {
      const isCovered = covers.some(cover => comment.quads.some(quad => intersect(quad, cover)));
      if (!isCovered) marks.push(comment);
      return isCovered;
    }
    if (look || comment.kind === 'stamp' || fillOf(comment)) covers.push(annotationBounds(comment));
    return true;
  });
  return { marks, drawn };
}

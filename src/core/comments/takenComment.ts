import type { Point } from '../document/geometry';
import type { Annotation } from './annotation';

/**
 * An annotation of a page's file for which a comment of the document stands. As long as the comment says the same, the
 * annotation stays as it is: the engine draws it and the build copies it. One that has been changed is written into its
 * old object, and a layer draws it.
 */
export interface TakenComment {
  /** Its rank in the source page's /Annots, which is also the comment's `origin`. */
  index: number;
  /** Its `objectId`. */
  annotationId: string;
  /** The comment as it was read. */
  read: Annotation;
  /** The annotation brings what readers show of it. */
  hasLook: boolean;
  /** The ranks of all notes that answer it or set its state, at any depth. */
  thread: readonly number[];
}

const GEOMETRY_KEYS = 'rect quads at from to points strokes tip size rotation'.split(' ');
/** Nothing of them is seen on the page. */
const UNSEEN_KEYS =
  'id origin author created modified subject locked marked migrated replies review history attachment'.split(' ');

const isSame = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

/** The keys whose values are others. A copied page has its comments under other ids. */
export function changedKeys(comment: Annotation, read: Annotation): string[] {
  if (comment === read) return [];
  const keys = new Set([...Object.keys(comment), ...Object.keys(read)]);
  return [...keys].filter(
    key => key !== 'id' && key !== 'origin' && !isSame(Reflect.get(comment, key), Reflect.get(read, key)),
  );
}

function pointsOf(comment: Annotation): Point[] {
  const numbers = GEOMETRY_KEYS.filter(key => key !== 'size' && key !== 'rotation')
    .flatMap(key => [Reflect.get(comment, key) ?? []])
    .flat(Infinity) as number[];
  return Array.from({ length: numbers.length / 2 }, (_, at) => [
    numbers[2 * at] as number,
    numbers[2 * at + 1] as number,
  ]);
}

/** By how much it was moved and nothing else; nothing when its shape is another. */
function moveOf(comment: Annotation, read: Annotation): Point | undefined {
  const [now, before] = [pointsOf(comment), pointsOf(read)];
  const [[x, y] = [0, 0], [oldX, oldY] = [0, 0]] = [now[0], before[0]];
  const [dx, dy] = [x - oldX, y - oldY];
  const isMoved =
    now.length === before.length &&
    now.every(([x, y], at) => {
      const [oldX, oldY] = before[at] as Point;
      return Math.abs(x - oldX - dx) < 1e-3 && Math.abs(y - oldY - dy) < 1e-3;
    });
  return isMoved ? [dx, dy] : undefined;
}

/**
 * How far the annotation's own look is from where it was, [0, 0] for one that has not been moved. Nothing when it no
 * longer shows the comment: then that is drawn in our way.
 */
export function keptLook(comment: Annotation, { read, hasLook }: TakenComment): Point | undefined {
  if (!hasLook) return undefined;
  const isText = comment.kind === 'freetext' || comment.kind === 'callout';
  const seen = changedKeys(comment, read).filter(key => !UNSEEN_KEYS.includes(key) && (isText || key !== 'contents'));
  if (seen.some(key => !GEOMETRY_KEYS.includes(key) || key === 'size' || key === 'rotation')) return undefined;
  return seen.length ? moveOf(comment, read) : [0, 0];
}

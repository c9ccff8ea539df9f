import type { PageRef } from '../document/pageRef';
import { IDENTITY, type Matrix, type Point, vectorBetween } from '../geometry/geometry';
import { type Annotation, isWritten, type Stamp } from './annotation';
import { GEOMETRY_KEYS } from './commentKeys';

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
  /** The look in the file is another program's. */
  isGuest?: true;
  /** Nothing else can show the comment: a stamp that only that program knows. */
  isDrawnStamp?: true;
  /** The ranks of all notes that answer it or set its state, at any depth. */
  thread: readonly number[];
  /** Notes among them that would be seen on the page, by their `objectId`: one reads them with the comment. */
  shownNotes?: readonly string[];
  /** The rank of the annotation that leads the proposal to which it belongs: see `withPartners`. */
  partOf?: number;
}

/** Keys of which nothing is seen on the page. */
const UNSEEN_KEYS = 'author created modified subject locked marked migrated replies review history proposal'.split(' ');

/** Records come to other windows as JSON, and a comment that is moved back is not quite where it was. */
const rounded = (_key: string, value: unknown) => (typeof value === 'number' ? Math.round(value * 1e4) / 1e4 : value);

const isSame = (a: unknown, b: unknown) => a === b || JSON.stringify(a, rounded) === JSON.stringify(b, rounded);

/**
 * The keys whose values are others than when the comment was read. A copied page has its comments under other ids, and a
 * date alone is no change: every editor that is closed leaves one.
 */
export function changedKeys(comment: Annotation, read: Annotation): string[] {
  if (comment === read) return [];
  const keys = new Set([...Object.keys(comment), ...Object.keys(read)]);
  const changed = [...keys].filter(key => {
    if (key === 'id' || key === 'origin') return false;
    const [now, before] = [Reflect.get(comment, key), Reflect.get(read, key)];
    // A state that was taken back is null.
    return key === 'review' ? !isSame(now ?? null, before ?? null) : !isSame(now, before);
  });
  return changed.every(key => key === 'modified') ? [] : changed;
}

/** The points of its shape, one after the other. */
function pointsOf(comment: Annotation): Point[] {
  const numbers = GEOMETRY_KEYS.filter(isPlace)
    .flatMap(key => [Reflect.get(comment, key) ?? []])
    .flat(Infinity) as number[];
  return Array.from({ length: numbers.length / 2 }, (_, at) => numbers.slice(2 * at, 2 * at + 2) as unknown as Point);
}

const isPlace = (key: string) => GEOMETRY_KEYS.includes(key) && key !== 'size' && key !== 'rotation';

/** By how much it was moved, if that is all; nothing when its shape is another. */
function moveOf(comment: Annotation, read: Annotation): Point | undefined {
  const [now, before] = [pointsOf(comment), pointsOf(read)];
  if (now.length !== before.length) return undefined;
  const moves = now.map((point, at) => vectorBetween(before[at] as Point, point));
  const [first = [0, 0]] = moves;
  const isMoved = moves.every(move => Math.hypot(...vectorBetween(first, move)) < 1e-3);
  return isMoved ? first : undefined;
}

/** From one frame of a stamp to another. */
function stretchOf({ rect: now }: Stamp, { rect: before }: Stamp): Matrix | undefined {
  const [sx, sy] = [(now[2] - now[0]) / (before[2] - before[0]), (now[3] - now[1]) / (before[3] - before[1])];
  return sx > 0 && sy > 0 && Number.isFinite(sx + sy)
    ? [sx, 0, 0, sy, now[0] - before[0] * sx, now[1] - before[1] * sy]
    : undefined;
}

/**
 * What leads the annotation's own look to where it is now: `IDENTITY` for one that stays in its place. A stamp of another
 * program is a picture, which can also be stretched. Nothing when the look no longer shows the comment: then that is drawn
 * in our way.
 */
export function keptLook(comment: Annotation, taken: TakenComment): Matrix | undefined {
  const { read, hasLook, isGuest, isDrawnStamp } = taken;
  if (!hasLook) return undefined;
  const showsText = isWritten(comment);
  const isSeen = (key: string) => !UNSEEN_KEYS.includes(key) && (showsText || key !== 'contents');
  const seen = changedKeys(comment, read).filter(isDrawnStamp ? isPlace : isSeen);
  if (!seen.every(isPlace)) return undefined;
  if (!seen.length) return IDENTITY;
  const move = moveOf(comment, read);
  if (move) return [1, 0, 0, 1, ...move];
  return isGuest && comment.kind === 'stamp' && read.kind === 'stamp' ? stretchOf(comment, read) : undefined;
}

/** Whether only the file of its page can show the comment: elsewhere it needs a picture. */
export const isShownByFile = ({ kind, origin }: Annotation, { takenComments }: Pick<PageRef, 'takenComments'>) =>
  kind === 'stamp' && !!takenComments?.some(({ index, isDrawnStamp }) => isDrawnStamp && index === origin);

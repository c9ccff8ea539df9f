// How far paragraphs move down: for the space between them, and for what was put in their way.
import { dot, type Point, type Rect, rectCorners } from '../../geometry/geometry';

/** Seen along a direction, and across it. */
export interface Extents {
  along: readonly [from: number, to: number];
  /** Upwards. */
  perp: readonly [low: number, high: number];
}

export interface ParagraphExtents extends Extents {
  key: string;
  /** The paragraph's space before and after, in points. */
  before: number;
  after: number;
  /** By so much its text has become longer than it was printed. */
  grown?: number;
}

/** What shares less of its width stands in another column. */
const LEAST_SHARED = 2;
/** Paragraphs that end as nearly together as that stand side by side. */
const BESIDE = 2;
/** Fonts can claim more height than their lines have: so much of the lower paragraph may seem to stand beside the upper one. */
const MOST_SHARED = 0.4;
const LEAST_PUSH = 0.01;
/** So much room between two paragraphs belongs to the text, and stays. What is beyond it takes up what pushes. */
const KEPT_ROOM = 24;
/** How much room a signature needs, and how high the name below it can be. */
const [SIGNATURE_ROOM, SIGNATURE_NAME] = [90, 40];

export function extentsAt(rect: Rect, angle: number): Extents {
  const turn = (angle * Math.PI) / 180;
  const range = (direction: Point) => {
    const places = rectCorners(rect).map(corner => dot(corner, direction));
    return [Math.min(...places), Math.max(...places)] as const;
  };
  return { along: range([Math.cos(turn), Math.sin(turn)]), perp: range([-Math.sin(turn), Math.cos(turn)]) };
}

const sharesColumn = (a: Extents, b: Extents) =>
  Math.min(a.along[1], b.along[1]) - Math.max(a.along[0], b.along[0]) > LEAST_SHARED;

const heightOf = ({ perp: [low, high] }: Extents) => high - low;

export const toHundredth = (length: number) => Math.round(length * 100) / 100;

const fromTop = <Item extends Extents>(items: readonly Item[]) => [...items].sort((a, b) => b.perp[1] - a.perp[1]);

/**
 * How far the space after paragraphs, and their growth, moves those below. The next ones get all of a space; otherwise they
 * stay where there is room enough above them, as the text of a table further down, whose rules don't move. Its own space
 * before is no part of a paragraph's push.
 */
export function paragraphPushes(paragraphs: readonly ParagraphExtents[]): Map<string, number> {
  const taken: ParagraphExtents[] = [];
  /** Paragraphs that can push, with how far they have moved down. A page can have a thousand others. */
  const pushing: { other: ParagraphExtents; descent: number }[] = [];
  const pushes = new Map<string, number>();
  for (const paragraph of fromTop(paragraphs)) {
    const top = paragraph.perp[1];
    const isAbove = (other: Extents) =>
      other.perp[0] >= top - MOST_SHARED * Math.min(heightOf(other), heightOf(paragraph)) &&
      sharesColumn(other, paragraph);
    const above = pushing.filter(({ other }) => isAbove(other));
    const hasSpace = above.some(({ other }) => other.after > 0);
    const lowest = hasSpace
      ? taken.reduce((low, other) => (isAbove(other) ? Math.min(low, other.perp[0]) : low), Infinity)
      : top;
    const signed = above.length > 0 ? signedBelow(paragraph, paragraphs) : undefined;
    let push = 0;
    for (const { other, descent } of above) {
      const after = other.perp[0] <= lowest + BESIDE ? Math.max(0, other.after) : 0;
      const room = other === signed ? 0 : Math.max(0, other.perp[0] - top - KEPT_ROOM);
      push = Math.max(push, after, descent + after + (other.grown ?? 0) - room);
    }
    const descent = Math.max(0, paragraph.before) + push;
    taken.push(paragraph);
    if (descent > 0 || paragraph.after > 0 || paragraph.grown) pushing.push({ other: paragraph, descent });
    if (push > LEAST_PUSH) pushes.set(paragraph.key, toHundredth(push));
  }
  return pushes;
}

/** What stands just above a name that ends the text: the room between them is for a signature. */
function signedBelow(name: ParagraphExtents, paragraphs: readonly ParagraphExtents[]) {
  const [low, high] = name.perp;
  if (high - low > SIGNATURE_NAME) return undefined;
  const others = paragraphs.filter(other => other !== name && sharesColumn(other, name));
  if (others.some(({ perp }) => perp[0] < high - 1)) return undefined;
  const [lowest] = others.sort((a, b) => a.perp[0] - b.perp[0]);
  return lowest && lowest.perp[0] - high <= SIGNATURE_ROOM ? lowest : undefined;
}

/** Of an obstacle and the text below it, in points. */
const GAP = 4;

/**
 * Paragraphs that begin below the top of an obstacle go below it together, with all text under them. `drop` is how far they
 * have moved already.
 */
export function obstaclePushes(
  paragraphs: readonly (Extents & { key: string; drop: number })[],
  obstacles: readonly Extents[],
  gap = GAP,
): Map<string, number> {
  const pushed = new Map(paragraphs.map(({ key }) => [key, 0]));
  for (const obstacle of fromTop(obstacles)) {
    const standing = paragraphs.map(({ key, along, perp: [low, high], drop }) => {
      const down = drop + (pushed.get(key) ?? 0);
      return { key, along, perp: [low - down, high - down] as const };
    });
    const below: typeof standing = [];
    for (const paragraph of fromTop(standing)) {
      const isUnder = paragraph.perp[1] <= obstacle.perp[1] + 2 && sharesColumn(paragraph, obstacle);
      if (isUnder || below.some(other => sharesColumn(other, paragraph))) below.push(paragraph);
    }
    const shift = (below[0]?.perp[1] ?? -Infinity) - (obstacle.perp[0] - gap);
    if (shift > LEAST_PUSH) for (const { key } of below) pushed.set(key, (pushed.get(key) ?? 0) + shift);
  }
  return new Map([...pushed].flatMap(([key, push]) => (push > LEAST_PUSH ? [[key, toHundredth(push)] as const] : [])));
}

import type { Point } from '../geometry/geometry';

/** What is at the top of the view: the position of a page, and a point of it in page space. */
export interface Spot {
  index: number;
  point: Point;
}

const MAX_SPOTS = 50;
/** In points: closer views of one page are one. */
const SAME_VIEW = 40;

/** The views that were left by a jump. */
export function createViewHistory() {
  const stacks = { back: [] as Spot[], forward: [] as Spot[] };
  return {
    record(left: Spot) {
      const last = stacks.back.at(-1);
      // On a page that lies on its side it is x that runs downwards.
      const isNear = last?.point.every((value, axis) => Math.abs(value - (left.point[axis] as number)) <= SAME_VIEW);
      if (last?.index !== left.index || !isNear) stacks.back = [...stacks.back, left].slice(-MAX_SPOTS);
      stacks.forward = [];
    },
    /** Where to go from here. A view of a page that is gone gives nothing, once. */
    step(direction: 'back' | 'forward', here: Spot | undefined, pageCount: number): Spot | undefined {
      const spot = stacks[direction].pop();
      if (!spot || spot.index >= pageCount) return undefined;
      if (here) stacks[direction === 'back' ? 'forward' : 'back'].push(here);
      return spot;
    },
  };
}

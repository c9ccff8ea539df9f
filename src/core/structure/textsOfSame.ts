import { isWithin } from '../geometry/boxes';
import { areaOf, intersect, type Rect } from '../geometry/geometry';
import type { TaggedFigure } from './readStructure';

/** Finds the same pictures in tags that are made anew: by the rank of each, what was said of it before. */
export function textsOfSame(before: readonly TaggedFigure[], now: readonly TaggedFigure[]): Map<number, string[]> {
  const texts = new Map<number, string[]>();
  const left = new Set(before.filter(({ alt }) => alt.trim()));
  const silent = new Set(now);
  for (const isSame of [isUnchanged, isInSamePlace, isPartOf])
    for (const figure of silent) {
      const { page, number } = figure;
      const same = [...left].find(other => other.page === page && isSame(figure, other));
      if (!same) continue;
      left.delete(same);
      silent.delete(figure);
      const known = texts.get(page) ?? [];
      while (known.length < number) known.push('');
      known[number] = same.alt;
      texts.set(page, known);
    }
  return texts;
}

/** Several pictures may lie in one place. */
const isUnchanged = (now: TaggedFigure, before: TaggedFigure) =>
  now.number === before.number && isInSamePlace(now, before);

const isInSamePlace = (now: TaggedFigure, before: TaggedFigure) => isSamePlace(now.bbox, before.bbox);

/** Some tags name the place of the whole picture where a clip leaves a part of it. */
const isPartOf = (now: TaggedFigure, before: TaggedFigure) =>
  now.number === before.number && isWithin(now.bbox, before.bbox);

/** Programs round differently, and some count the frame in. */
export function isSamePlace(a: Rect, b: Rect) {
  const shared = intersect(a, b);
  return !!shared && areaOf(shared) > 0.8 * Math.max(areaOf(a), areaOf(b));
}

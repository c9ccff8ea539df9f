import { areaOf, intersect, type Rect } from '../geometry/geometry';
import type { TaggedFigure } from './readStructure';

/** Finds the same pictures in tags that are made anew: by the rank of each, what was said of it before. */
export function textsOfSame(before: readonly TaggedFigure[], now: readonly TaggedFigure[]): Map<number, string[]> {
  const texts = new Map<number, string[]>();
  const left = new Set(before.filter(({ alt }) => alt.trim()));
  for (const { page, number, bbox } of now) {
    const same = [...left].find(figure => figure.page === page && isSamePlace(figure.bbox, bbox));
    if (!same) continue;
    left.delete(same);
    const known = texts.get(page) ?? [];
    while (known.length < number) known.push('');
    known[number] = same.alt;
    texts.set(page, known);
  }
  return texts;
}

/** Programs round differently, and some count the frame in. */
export function isSamePlace(a: Rect, b: Rect) {
  const shared = intersect(a, b);
  return !!shared && areaOf(shared) > 0.8 * Math.max(areaOf(a), areaOf(b));
}

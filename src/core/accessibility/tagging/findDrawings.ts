import { type DrawnPath, graphicRegions } from '../../exports/pages/graphicRegions';
import {
  areaOf,
  boundsOf,
  centerOf,
  inflate,
  isInRect,
  moveAlong,
  moveRect,
  type Rect,
  unionOf,
} from '../../geometry/geometry';
import { MOST_LINES } from '../../tables/drawnLines';
import type { ReadingZone } from '../zones/readingZone';
import { createZone } from '../zones/readingZones';
import type { DrawnShapes } from './drawnShapes';
import { textPoint } from './markSheet';
import type { ShownText } from './shownText';

/** A chart or a diagram, drawn of paths. */
export interface FoundDrawing {
  zone: ReadingZone;
  /** Its labels. */
  texts: readonly ShownText[];
}

/** In letters: a longer paragraph is no label, and a drawing with more of them is a page with lines and fills. */
const [LONGEST_LABEL, MOST_LETTERS] = [60, 300];
/** With fewer of them it is an ornament, or a sign beside a text. */
const FEWEST_LABELS = 3;
/** The share of the page from which on it is its background. */
const WHOLE_PAGE = 0.85;
/** In points: what is that near belongs to it. */
const NEAR = 2;

/** Drawings with a few short texts in them. `paragraphs` has the number of the paragraph of each text. */
export function findDrawings(
  texts: readonly ShownText[],
  paragraphs: ReadonlyMap<ShownText, number>,
  { paths }: DrawnShapes,
  view: Rect,
): FoundDrawing[] {
  // Maps and plans have more.
  if (!paths.length || paths.length >= MOST_LINES) return [];
  const [left, bottom, right, top] = view;
  const toCorner = (rect: Rect) => moveRect(rect, [-left, -bottom]);
  const shown = texts.filter(({ isBlank }) => !isBlank);
  const letters = new Map<number | undefined, number>();
  for (const text of shown) {
    const paragraph = paragraphs.get(text);
    letters.set(paragraph, (letters.get(paragraph) ?? 0) + text.chars);
  }
  const isLabel = (text: ShownText) => (letters.get(paragraphs.get(text)) ?? 0) <= LONGEST_LABEL;
  const middles = shown.map(text => centerOf(boxOf(text)));
  /** With round corners. */
  const isFrame = ({ rect, diagonal }: DrawnPath) => !diagonal && middles.some(middle => isInRect(middle, rect));
  const regions = graphicRegions(
    paths.map(path => ({ ...path, rect: toCorner(path.rect), curved: path.curved && !isFrame(path) })),
    shown.map(text => toCorner(boxOf(text))),
    { width: right - left, height: top - bottom },
    [],
    shown.filter(isLabel).map(text => toCorner(boxOf(text))),
  );
  return regions.flatMap((region, rank) => {
    const rect = moveRect(region, [left, bottom]);
    const inside = shown.filter(({ origin, style }) => isInRect(textPoint(...origin, style.fs), inflate(rect, NEAR)));
    const written = inside.reduce((sum, { chars }) => sum + chars, 0);
    const isDrawing =
      written <= MOST_LETTERS &&
      inside.length >= FEWEST_LABELS &&
      inside.every(isLabel) &&
      areaOf(rect) < WHOLE_PAGE * areaOf(view);
    if (!isDrawing) return [];
    const title = titleOver(rect, shown.slice(shown.indexOf(inside[0] as ShownText)), inside).filter(isLabel);
    const whole = [rect, ...title.map(boxOf)].reduce(unionOf);
    const texts = shown.filter(text => isInRect(centerOf(boxOf(text)), inflate(whole, NEAR)));
    const isAlone = texts.every(text => inside.includes(text) || title.includes(text));
    const [area, held] = isAlone ? [whole, [...inside, ...title]] : [rect, inside];
    return [{ zone: createZone(area, 'Figure', `auto-f${rank + 1}`), texts: held }];
  });
}

/** In font sizes, between the title of a chart and its drawing. */
const UNDER_TITLE = 2.5;

/** A chart draws its title after its labels. A heading of the text above it comes before them. */
const titleOver = ([left, , right, top]: Rect, later: readonly ShownText[], inside: readonly ShownText[]) =>
  later.filter(text => {
    const [x] = centerOf(boxOf(text));
    const gap = text.origin[1] - top;
    return !inside.includes(text) && x > left && x < right && gap > -NEAR && gap < UNDER_TITLE * text.style.fs;
  });

const boxOf = ({ origin, end, style: { n, fs } }: ShownText): Rect =>
  boundsOf([origin, end].flatMap(place => [moveAlong(place, n, -0.2 * fs), moveAlong(place, n, 0.8 * fs)]));

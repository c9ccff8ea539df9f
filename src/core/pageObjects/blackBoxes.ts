// Black boxes as a redaction leaves them. Where one stands in a line of text, with nothing left under it, the text is edited
// as if it were a word: it keeps its turn among the others, and goes where they go.
import { groupBy } from '../../shared/groupBy';
import { blackBoxesIn, MOST_BOXES, THINNEST } from '../content/blackBoxesIn';
import { isLabelOf, labelIn } from '../content/boxLabels';
import { hasKnownColor } from '../content/fill';
import type { ContentOp } from '../content/operands';
import { lineWidthOf, type Paint, PLAIN_PAINT, paintInForm, paintingsOf, seenOfImage } from '../content/paints';
import { pointsOf } from '../content/pathPoints';
import { PAINTING } from '../content/paths';
import { partsOf } from '../content/plainShapes';
import {
  boundsOf,
  dot,
  inflate,
  intersect,
  type Matrix,
  moveAlong,
  type Point,
  type Rect,
  rectCorners,
  unionOf,
} from '../geometry/geometry';
import { nameAt } from '../pdf/objects';
import { boundsOfGlyphs } from '../text/boundsOfGlyphs';
import { glyphEnd, isBlank, SPACE_GAP } from '../text/lines/cells';
import type { BlackBox, FragmentStyle, PageText, PlacedGlyph, TextCell, TextFragment } from '../text/pageText';
import { contentOfForm, type FormContent } from './covers';

/** In font sizes: how far a box may stand from the words beside it. */
const NEAR = 0.5;
/** Of the width of such a sign, in font sizes. */
const SIGN = 0.7;

/** The same text with a word for each black box in its lines. */
export function withBlackBoxes(text: PageText): PageText {
  const content = text.streams.get('');
  if (!content || text.runs.some(({ boxes }) => boxes)) return text;
  const { ops, resources } = content;
  const paintings = [...paintingsOf(ops, resources)];
  const boxes = paintings.flatMap(painting => (painting.path && blackBoxesIn(ops, painting.path, painting)) ?? []);
  if (!boxes.length || boxes.length > MOST_BOXES) return text;
  const labels = paintings.flatMap(painting => labelIn(ops, painting) ?? []);
  const found = boxes.map(box => {
    const label = labels.find(label => isLabelOf(label, box.rect));
    return label ? { ...box, label } : box;
  });
  const written = writtenOn(found);
  const isWords = ({ stream, op }: TextFragment) => !!stream || !written.has(op);
  const words = text.runs.filter(isWords);
  const straight = words.filter(({ style: { u } }) => Math.max(...u.map(Math.abs)) > 0.999);
  const near = onEachOther(found).flatMap(boxes => {
    const rect = boxes.map(box => box.rect).reduce(unionOf);
    const place = placeOf(rect, straight) ?? placeBelow(rect, straight, found);
    return place ? { ...place, rect, boxes, word: wordFor(boxes, rect, place) } : [];
  });
  if (!near.length) return text;
  const others = [...otherDrawings(text, content, PLAIN_PAINT)];
  const letters = text.allRuns.filter(isWords);
  const places = near.filter(({ rect }) => !hidesMore(rect, letters, others)).sort((a, b) => a.down - b.down);
  const around = groupBy(places, ({ beside }) => beside);
  const gone = writtenOn(places.flatMap(({ boxes }) => boxes));
  const runs = text.runs.flatMap(run => {
    if (!run.stream && gone.has(run.op)) return [];
    const own = around.get(run) ?? [];
    const words = (isAfter: boolean) => own.flatMap(place => (place.isAfter === isAfter ? place.word : []));
    return [...words(false), run, ...words(true)];
  });
  return { ...text, runs };
}

/** The operations that write on them. */
function writtenOn(boxes: readonly BlackBox[]) {
  const written = new Set<number>();
  for (const { label } of boxes) if (label) for (let op = label.from; op <= label.until; op++) written.add(op);
  return written;
}

/** How many forms lie in each other at most. */
const DEEPEST = 5;

/**
 * What else the page draws: its pictures, and the lines around its fills. What lies on a fill of one colour, and on none of
 * these, may go elsewhere.
 */
function* otherDrawings(text: PageText, content: FormContent, around: Paint, depth = 0): Generator<Rect, void> {
  const { ops, resources } = content;
  for (const painting of paintingsOf(ops, resources, around)) {
    const { rank, operation, paint, path, drawn } = painting;
    if (path) {
      if (!path.isPainted || path.clips || (!depth && blackBoxesIn(ops, path, painting))) continue;
      const { fill, strokes } = PAINTING.get(operation.op) ?? {};
      if (fill && !hasKnownColor(paint.fill)) yield path.box;
      else yield* outlineOf(ops.slice(path.from, rank), paint.space, strokes ? lineWidthOf(paint) / 2 : 0);
    } else if (drawn && nameAt(drawn.dict, 'Subtype') === 'Form') {
      const form = depth < DEEPEST && contentOfForm(text, content, { operation, rank, drawn });
      if (form) yield* otherDrawings(text, form, paintInForm(drawn.dict, paint), depth + 1);
    } else if (drawn || operation.op === 'BI') {
      const rect = seenOfImage(paint);
      if (rect) yield rect;
    }
  }
}

/** In points: a line under words leans no more. */
const LEVEL = 0.2;

/** Boxes around the parts of a path's outline, but for lines under words. */
function* outlineOf(path: readonly ContentOp[], space: Matrix, width: number): Generator<Rect, void> {
  for (const part of partsOf(path)) {
    const steps = part.flatMap(step => {
      const points = pointsOf(step, space);
      return step.op === 're' ? points.map(point => [point]) : points.length ? [points] : [];
    });
    let last = steps.at(-1)?.at(-1);
    if (!last) continue;
    const [x1, y1, x2, y2] = boundsOf(steps.flat());
    if (Math.min(x2 - x1, y2 - y1) < (part[0]?.op === 're' ? THINNEST / 2 : LEVEL)) continue;
    for (const points of steps) {
      yield inflate(boundsOf([last, ...points]), Math.max(width, 0.01));
      last = points.at(-1) as Point;
    }
  }
}

/** In points: what shares less only touches. */
const SHARED = 0.5;

/** A name may be blacked out by itself, and once more with the address that it is in. */
function onEachOther(boxes: readonly BlackBox[]): BlackBox[][] {
  const groups: BlackBox[][] = [];
  for (const box of boxes) {
    const inner = inflate(box.rect, -SHARED);
    const near = groups.filter(group => group.some(({ rect }) => intersect(inner, rect)));
    for (const group of near) groups.splice(groups.indexOf(group), 1);
    groups.push([...near.flat(), box]);
  }
  return groups;
}

/** Seen along a direction. */
function rangeOf(rect: Rect, direction: Point) {
  const places = rectCorners(rect).map(corner => dot(corner, direction));
  return [Math.min(...places), Math.max(...places)] as const;
}

interface Place {
  beside: TextFragment;
  isAfter: boolean;
  /** How far below the line of that text. */
  down: number;
}

/** Whether a box stands on a line as a word does. */
function isOnLine(rect: Rect, base: number, { n, fs }: Pick<FragmentStyle, 'n' | 'fs'>) {
  const [low, high] = rangeOf(rect, n);
  const up = base - low;
  return up > 0.05 * fs && up < 0.6 * fs && high - low - up > 0.45 * fs && high - low < 2 * fs;
}

/** The narrowest space between the words of a line, or 0: in justified text, those beside a box are as wide. */
function spaceOn(line: readonly TextFragment[]) {
  const letters = line
    .flatMap(({ glyphs, style }) => glyphs.flatMap(glyph => (isBlank(glyph.text) ? [] : { glyph, style })))
    .map(({ glyph, style }) => ({
      start: dot(glyph.origin, style.u),
      end: dot(glyphEnd(glyph, style), style.u),
      style,
    }))
    .sort((a, b) => a.start - b.start);
  const spaces = letters.flatMap(({ start, style }, index) => {
    const space = start - (letters[index - 1]?.end ?? start);
    return space > SPACE_GAP * style.fs ? space : [];
  });
  return spaces.length ? Math.min(...spaces) : 0;
}

/** The text on whose line a box stands, right behind it or before it. */
function placeOf(rect: Rect, runs: readonly TextFragment[]): Place | undefined {
  const onLine = runs.filter(({ glyphs: [{ origin }], style }) => isOnLine(rect, dot(origin, style.n), style));
  const space = spaceOn(onLine);
  const isNear = (gap: number, { style: { fs } }: TextFragment) =>
    gap > -0.3 * fs && gap < Math.max(NEAR * fs, Math.min(1.1 * space, WIDE_SPACE * fs));
  const last = onLine.findLast(run => {
    const { glyphs, style } = run;
    const end = glyphEnd(glyphs.at(-1) as PlacedGlyph, style);
    return isNear(rangeOf(rect, style.u)[0] - dot(end, style.u), run);
  });
  if (last) return { beside: last, isAfter: true, down: 0 };
  const next = onLine.find(run => isNear(dot(run.glyphs[0].origin, run.style.u) - rangeOf(rect, run.style.u)[1], run));
  return next && { beside: next, isAfter: false, down: 0 };
}

/** In font sizes: how far apart the lines of a paragraph stand, how exactly they begin below each other, and a wide space. */
const [LEAST_STEP, MOST_STEP, SAME_EDGE, WIDE_SPACE] = [0.9, 2, 0.3, 1.5];

/** The end of the text of which a box alone is the last line: there was no room for it in the line above. */
function placeBelow(rect: Rect, runs: readonly TextFragment[], boxes: readonly BlackBox[]): Place | undefined {
  for (const above of runs) {
    const { style } = above;
    const { u, n, fs } = style;
    const [left, right] = rangeOf(rect, u);
    const [start, base] = [dot(above.glyphs[0].origin, u), dot(above.glyphs[0].origin, n)];
    const distance = base - rangeOf(rect, n)[0];
    if (Math.abs(start - left) > SAME_EDGE * fs || distance < LEAST_STEP * fs || distance > (MOST_STEP + 0.6) * fs)
      continue;
    // The line before tells how far they stand apart.
    const steps = runs.flatMap(({ glyphs: [{ origin }], style: other }) => {
      const step = dot(origin, n) - base;
      const isAlike = other.fs === fs && Math.abs(dot(origin, u) - start) < SAME_EDGE * fs;
      return isAlike && step > LEAST_STEP * fs && step < MOST_STEP * fs ? step : [];
    });
    const down = Math.min(...steps);
    if (down === Infinity || !isOnLine(rect, base - down, style)) continue;
    const [line, before] = [0, down].map(up => lineAt(start, base + up, style, runs, boxes));
    if (line?.last && before && line.end + right - left > before.end) return { beside: line.last, isAfter: true, down };
  }
  return undefined;
}

/** Up to where a line reaches that begins there, and its last text. */
function lineAt(
  start: number,
  base: number,
  { u, n, fs }: FragmentStyle,
  runs: readonly TextFragment[],
  boxes: readonly BlackBox[],
) {
  const parts = [
    ...runs.flatMap(run => {
      const { glyphs, style } = run;
      const [from, to] = [glyphs[0].origin, glyphEnd(glyphs.at(-1) as PlacedGlyph, style)].map(point => dot(point, u));
      return Math.abs(dot(glyphs[0].origin, n) - base) < 0.1 * fs ? { from: from ?? 0, to: to ?? 0, run } : [];
    }),
    ...boxes.flatMap(({ rect }) => {
      const [from, to] = rangeOf(rect, u);
      return isOnLine(rect, base, { n, fs }) ? { from, to, run: undefined } : [];
    }),
  ].sort((a, b) => a.from - b.from);
  let [end, last]: [number, TextFragment | undefined] = [start, undefined];
  for (const { from, to, run } of parts) {
    if (from < start - SAME_EDGE * fs || from > end + WIDE_SPACE * fs) continue;
    end = Math.max(end, to);
    last = run ?? last;
  }
  return { end, last };
}

/** In font sizes: some programs write fonts that claim to reach into the next line. */
const CAPITALS = 0.7;

/** Whether something would be seen if the box went: letters, a picture, another drawing. A line under words is none. */
function hidesMore(box: Rect, letters: readonly TextFragment[], others: readonly Rect[]) {
  const inner = inflate(box, -SHARED);
  return (
    others.some(rect => intersect(inner, rect)) ||
    letters.some(({ glyphs, style }) => {
      const isUnder = (glyphs: readonly PlacedGlyph[]) =>
        intersect(inner, inflate(boundsOfGlyphs(glyphs, style, CAPITALS, 0), -SHARED));
      return isUnder(glyphs) && glyphs.some(glyph => !isBlank(glyph.text) && isUnder([glyph]));
    })
  );
}

function wordFor(
  boxes: readonly BlackBox[],
  rect: Rect,
  { beside: { glyphs, stream, op, style, mcid }, down }: Place,
): TextFragment {
  const [from, to] = rangeOf(rect, style.u);
  const origin = moveAlong(glyphs[0].origin, style.n, -down);
  const place = moveAlong(origin, style.u, from - dot(origin, style.u));
  const text = '█'.repeat(Math.max(1, Math.round((to - from) / (SIGN * style.fs))));
  const glyph: PlacedGlyph = { code: 0, text, origin: place, place, advance: to - from, width: to - from };
  const cell = { text, glyph } as TextCell;
  const word: Omit<TextFragment, 'mcid'> = {
    key: `box ${boxes[0]?.op}`,
    stream,
    op,
    style,
    glyphs: [glyph],
    cells: [cell],
    shadows: [],
    boxes,
  };
  cell.run = mcid === undefined ? word : { ...word, mcid };
  return cell.run;
}

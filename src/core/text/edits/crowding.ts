// Whether an edited text has not found its room: its new lines come too near to what stands below them.
import { dot, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import { isBlank } from '../lines/cells';
import type { FragmentStyle, TextFragment } from '../pageText';
import type { BlockPlan } from './planBlock';

/** A stretch of text along its direction, on its baseline. */
interface Stretch {
  from: number;
  to: number;
  base: number;
  size: number;
}

/** In font sizes: how far letters reach above and below their baseline. */
const [ABOVE, BELOW] = [0.7, 0.21];
/** In font sizes, between such letters: lines that are set solid have a little less. */
const LEAST_GAP = 0.12;
/** In font sizes: baselines that differ by less are those of one line. */
const SAME_LINE = 0.3;

function stretchOf({ glyphs, style: { u, n, fs } }: TextFragment, by: Point = [0, 0]): Stretch[] {
  const seen = glyphs.filter(({ text }) => !text || !isBlank(text));
  const [first, last] = [seen[0], seen.at(-1)];
  if (!first || !last) return [];
  const [x, y] = [dot(by, u), dot(by, n)];
  return [
    { from: dot(first.place, u) + x, to: dot(last.place, u) + last.width + x, base: dot(first.place, n) + y, size: fs },
  ];
}

const writtenBy = ({ style: { u, n, fs }, offset, composed, moved }: BlockPlan): Stretch[] => [
  ...composed.flatMap(({ letters, start, end, across }) =>
    letters.some(({ letter: { text } }) => !isBlank(text))
      ? [{ from: start + dot(offset, u), to: end + dot(offset, u), base: across + dot(offset, n), size: fs }]
      : [],
  ),
  ...moved.flatMap(({ line, by }) => line.runs.flatMap(run => stretchOf(run, by))),
];

const isUnder = (a: Pick<Stretch, 'from' | 'to'>, { from, to, size }: Stretch) =>
  Math.min(a.to, to) - Math.max(a.from, from) > 0.15 * size;

/** In font sizes: so far beyond the others of a paragraph, a line looks as if it belonged to the next column. */
const STICKS_OUT = 3;

const sticksOut = ({ composed, style: { fs } }: BlockPlan) =>
  composed.some(({ start, end, room }) => end - start > room + STICKS_OUT * fs);

/** A rule along the direction of a text. */
function levelRule(rule: Rect, { u, n }: FragmentStyle) {
  const corners = rectCorners(rule);
  const [along, across] = [u, n].map(axis => corners.map(corner => dot(corner, axis))) as [number[], number[]];
  const [from, to] = [Math.min(...along), Math.max(...along)];
  const [low, high] = [Math.min(...across), Math.max(...across)];
  return to - from > high - low ? [{ from, to, high }] : [];
}

/**
 * Of all plans of a page, those that do so, or that reach far beside their paragraph instead. `staying` is what else it
 * shows, and `rules` are the lines that it draws, those of tables too.
 */
export function crowdedPlans(plans: readonly BlockPlan[], staying: readonly TextFragment[], rules: readonly Rect[]) {
  const written = new Map(plans.map(plan => [plan, writtenBy(plan)]));
  return plans.filter(plan => {
    const { style, offset, edit } = plan;
    // Such a text makes room for itself.
    if (edit.pushes) return false;
    const own = new Set(edit.runs);
    const others = staying.filter(run => !own.has(run.key) && sameDirection(run.style, style));
    const texts = [
      ...others.flatMap(run => stretchOf(run)),
      ...[...written].flatMap(([other, lines]) => (other !== plan && sameDirection(other.style, style) ? lines : [])),
    ];
    const before = [...plan.gone, ...staying.filter(({ key }) => own.has(key))].flatMap(run => stretchOf(run, offset));
    const lowest = Math.min(...before.map(({ base }) => base));
    if (before.some(({ base, size }) => base > lowest + SAME_LINE * size) && sticksOut(plan)) return true;
    const added = (written.get(plan) as Stretch[]).filter(({ base, size }) => base < lowest - SAME_LINE * size);
    if (!added.length) return false;

    const gap = (line: Stretch, other: Stretch) => line.base - other.base - BELOW * line.size - ABOVE * other.size;
    /** Where lines stand closer on this page, this one may too. */
    const usual = before.flatMap(line =>
      [...before, ...texts].flatMap(other =>
        line.base - other.base > SAME_LINE * line.size && isUnder(other, line)
          ? gap(line, other) - 0.02 * line.size
          : [],
      ),
    );
    const least = Math.min(LEAST_GAP * style.fs, ...usual);
    const level = rules.flatMap(rule => levelRule(rule, style));
    return added.some(
      line =>
        texts.some(other => other.base < line.base && isUnder(other, line) && gap(line, other) < least) ||
        level.some(
          rule =>
            rule.high > line.base - BELOW * line.size && rule.high < lowest - BELOW * line.size && isUnder(rule, line),
        ),
    );
  });
}

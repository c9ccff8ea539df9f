// The steps of a page's flow, in their order. Each corrects the pushes of those before it.
import type { Point } from '../../geometry/geometry';
import { fromTop, sharesColumn } from './columns';
import { type FlowingDrawing, isSeparator, middleOf, type PushesAround } from './drawnAround';
import { dropOf, type FlowStage, LEAST_TOGETHER, type Pushes } from './flowStage';
import { ALL_ROWS, isBelow, type LeavingRows, leavingRowsOf, standsAt } from './leavingRows';
import { type ColumnItem, intoNextColumns } from './nextColumn';
import { BELOW_TEXT, sumOf } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import { type Signature, signaturesIn, standsIn } from './signatures';
import { downAt, LEAST_GROWTH, type Standing } from './standing';
import type { TextOfRule } from './textOfRule';

/** All that stands below what has grown or shrunk moves by as much. */
export const pushesOf = ({ paragraphs, apart, spaced, spacedBefore, pushedBefore }: FlowStage): Pushes =>
  new Map(
    [...paragraphs, ...apart].map(({ key }) => {
      const change = (spaced.pushes.get(key) ?? 0) - (spacedBefore.pushes.get(key) ?? 0);
      return [key, (pushedBefore.get(key) ?? 0) + change];
    }),
  );

/** Where things stand that have gone to another column. */
export function inTheirColumns<Item extends Extents & { key: string }>(
  items: readonly Item[],
  asides: ReadonlyMap<string, Point>,
  rotation: number,
): Item[] {
  return items.map(item => {
    const [x, y] = asides.get(item.key) ?? [0, 0];
    const { along, perp } = extentsAt([x, y, x, y], rotation);
    const moved = ([from, to]: Extents['along'], by: number) => [from + by, to + by] as const;
    return asides.has(item.key)
      ? { ...item, along: moved(item.along, along[0]), perp: moved(item.perp, perp[0]) }
      : item;
  });
}

/** What a column has no room for goes to the next one. Answers how far, in page space. */
export function changeColumns(stage: FlowStage, pushed: Pushes): ReadonlyMap<string, Point> {
  const { inputs, upright, apart, drawnAround, spaced, spacedBefore, pushedBefore, limitOf, isCovered } = stage;
  const { rotation } = inputs.geom;
  const texts = upright.flatMap((item): ColumnItem[] => {
    const drop = dropOf(item, pushed);
    const perp = [item.perp[0] - drop - item.grown, item.perp[1] - drop] as const;
    return drawnAround.has(item.key) ? [] : [{ ...item, perp }];
  });
  const members = new Map<string, readonly string[]>();
  const stood = new Map<string, number>();
  const drawings = apart.flatMap((item): ColumnItem[] => {
    const { key, along, perp, inside } = item;
    if (isSeparator(item) || item.opensAt !== undefined) return [];
    const heightNow = standsAt(item, inputs, { rows: spaced.rows.get(key), before: spacedBefore.rows.get(key) });
    const placeNow = (at: number) => heightNow(at) - (pushed.get(key) ?? 0);
    members.set(key, [...inside]);
    stood.set(key, standsAt(item, inputs)(perp[0]) - (pushedBefore.get(key) ?? 0));
    return [{ key, along, perp: [placeNow(perp[0]), placeNow(perp[1])], printed: item }];
  });
  const columns = intoNextColumns(
    [...texts, ...drawings],
    item => (item.block ? limitOf(item) : Math.min(limitOf(item) - BELOW_TEXT, stood.get(item.key) ?? Infinity)),
    ({ key }) => ![key, ...(members.get(key) ?? [])].some(isCovered),
  );
  const settled = new Map(pushed);
  const push = (key: string, by: number) => {
    for (const own of [key, ...(members.get(key) ?? [])]) pushed.set(own, (pushed.get(own) ?? 0) + by);
  };
  for (const [key, by] of columns?.pushes ?? []) push(key, by);
  const pushOf = (key = '') => (settled.get(key) ?? 0) + (columns?.pushes.get(key) ?? 0);
  return new Map(
    Array.from(columns?.moves ?? [], ([key, [along, down]]) => {
      // Pushed as its new column is, it stands above that text also when the editor is opened again.
      const more = pushOf(columns?.above.get(key)) - pushOf(key);
      push(key, more);
      const [x, y] = downAt(rotation, down - more);
      const [dx, dy] = downAt(rotation + 90, along);
      return [key, ...(members.get(key) ?? [])].map((own): [string, Point] => [own, [x + dx, y + dy]]);
    }).flat(),
  );
}

/** What can't leave the page stays on it at the expense of what is above. Answers where that then has to end. */
export function keepOnPage(
  { inputs, upright, limitOf, pushedBefore, cannotLeave }: FlowStage,
  pushed: Pushes,
  asides: ReadonlyMap<string, Point>,
) {
  const held: (Extents & { top: number })[] = [];
  const floorOf = (item: Extents) =>
    Math.max(
      limitOf(item),
      ...held.flatMap(low => (sharesColumn(low, item) && low.perp[0] < item.perp[0] ? low.top : [])),
    );
  for (const item of fromTop(inTheirColumns(upright, asides, inputs.geom.rotation)).reverse()) {
    const { block, key, along, perp, before, grown, spacing } = item;
    if (!cannotLeave(block)) continue;
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] - before - grown - floorOf(item));
    if ((pushed.get(key) ?? 0) <= most) continue;
    pushed.set(key, most);
    held.push({ along, perp, top: perp[1] - before - most - LEAST_GROWTH * spacing });
  }
  return floorOf;
}

interface Texts {
  pushed: ReadonlyMap<string, number>;
  asides: ReadonlyMap<string, Point>;
  /** How far down a text may reach. */
  floorOf(item: Extents): number;
}

/** Where the texts of the page stand, and which of them its end has no room for. */
export function textsAtEnd(
  { inputs, upright, former, pushedBefore, isRaised, cannotLeave }: FlowStage,
  { pushed, asides, floorOf }: Texts,
) {
  const isLower = (item: Standing) => {
    const old = former.get(item.key);
    return (
      asides.has(item.key) || !old || dropOf(item, pushed) + item.grown > dropOf(old, pushedBefore) + old.grown + 0.01
    );
  };
  return {
    standing: inTheirColumns(upright, asides, inputs.geom.rotation),
    isOver: (item: Standing) =>
      (isRaised || isLower(item)) &&
      !cannotLeave(item.block) &&
      item.perp[0] - dropOf(item, pushed) - item.grown < floorOf(item) - 0.5,
  };
}

/** Whether a picture without text can go to another page. */
export const canGoOn = (
  { inside, drawing: { images, shapes } }: FlowingDrawing,
  { held = new Set() }: FlowStage['inputs'],
) => !inside.size && images.length > 0 && shapes?.length === 0 && !images.some(({ key }) => held.has(key));

/** In points: lengths are rounded. */
const LEAST_OVER = 0.01;

/** In points: rules and marks are lower. */
const LEAST_BOX = 20;

/**
 * Which tables leave the page, or rows of them, and the signatures that do, with the frames for a stamp beside them. What
 * can't be drawn anew stays on it, and lines between columns end with the page.
 */
export function settleDrawings(stage: FlowStage, texts: Texts & { pushed: Pushes }) {
  const { inputs, apart, upright, spaced, spacedBefore, pushedBefore, limitOf, cannotLeave, forward } = stage;
  const { pushed, asides } = texts;
  const { standing, isOver } = textsAtEnd(stage, texts);
  // A form field can't leave the page, and wouldn't be left alone there.
  const fields = (inputs.fields ?? []).map(rect => extentsAt(rect, inputs.geom.rotation));
  const signatures = signaturesIn(standing).filter(signature => !fields.some(field => standsIn(signature, field)));
  const canBeDrawn = ({ drawing, inside }: FlowingDrawing) =>
    !!drawing.shapes &&
    !drawing.images.length &&
    !upright.some(text => inside.has(text.key) && cannotLeave(text.block));
  const isIn = (item: FlowingDrawing, signature: Signature<Standing>) =>
    !item.added &&
    canBeDrawn(item) &&
    (item.inside.size > 0 || Math.min(...[item.along, item.perp].map(([from, to]) => to - from)) > LEAST_BOX) &&
    standsIn(signature, item);
  const rows: Map<string, NonNullable<ReturnType<PushesAround['rows']['get']>>> = new Map(spaced.rows);
  const grownBy = (key: string) => sumOf(spaced.rows.get(key)) - sumOf(spacedBefore.rows.get(key));
  const leavingTables = new Map<string, LeavingRows>();
  const signing = signatures.flatMap(({ texts }) => (texts.some(isOver) ? texts : []));
  const leavingTexts = new Set([...standing.filter(isOver), ...signing].map(({ key }) => key));
  /** At most one line of it would stay. */
  const leavesWhole = (text?: TextOfRule) => {
    const own = standing.find(({ key }) => key === text?.key && leavingTexts.has(key));
    return !!own && own.perp[1] - dropOf(own, pushed) - LEAST_TOGETHER * own.spacing < texts.floorOf(own) - 0.5;
  };
  for (const item of apart) {
    const { key, inside, perp, drawing } = item;
    if (isSeparator(item)) {
      if (leavesWhole(item.goesWith)) continue;
      const beyond = (pushed.get(key) ?? 0) + grownBy(key) - Math.max(0, perp[0] - limitOf(item));
      if (beyond > 0) rows.set(key, [...(rows.get(key) ?? []), { low: middleOf(item), by: -beyond }]);
      continue;
    }
    const [there = item] = inTheirColumns([item], asides, inputs.geom.rotation);
    const end = limitOf(there) - BELOW_TEXT - (there.perp[0] - perp[0]);
    const [push, before] = [pushed.get(key) ?? 0, pushedBefore.get(key) ?? 0];
    const heightNow = standsAt(item, inputs, { rows: rows.get(key), before: spacedBefore.rows.get(key) });
    const low = standsAt(item, inputs)(perp[0]) - before;
    // What stood lower may stay there.
    if (heightNow(perp[0]) - push > Math.min(end, low) - LEAST_OVER || canGoOn(item, inputs)) continue;
    const rowsFrom = (end: number) => leavingRowsOf(item, { heightNow: at => heightNow(at) - push, end });
    const textsIn = (rows: LeavingRows) => upright.filter(text => inside.has(text.key) && isBelow(text, rows));
    const least = rowsFrom(end) ?? ALL_ROWS;
    const isAlone = textsIn(least).length > 0 && textsIn(least).every(text => forward.has(text.key));
    const leaving = (isAlone && rowsFrom(heightNow(least.below) - push)) || least;
    const texts = textsIn(leaving);
    const isPlain = drawing.shapes && !drawing.images.length;
    const isSigned = !inside.size && signatures.some(signature => isIn(item, signature));
    if (isSigned || (texts.length && isPlain && !texts.some(({ block }) => cannotLeave(block)))) {
      leavingTables.set(key, leaving);
      continue;
    }
    if (leavingTexts.has(item.goesWith?.key ?? '')) continue;
    // Better that text comes near it than that it isn't seen.
    const over = push - Math.max(before, heightNow(perp[0]) - end);
    if (over > 0) for (const moved of [key, ...inside]) pushed.set(moved, (pushed.get(moved) ?? 0) - over);
  }
  const withFrames = signatures.map(signature => {
    const own = apart.filter(item => isIn(item, signature));
    const leaves = signature.texts.some(isOver) || own.some(({ key }) => leavingTables.has(key));
    for (const { key } of leaves ? own : []) leavingTables.set(key, ALL_ROWS);
    return { ...signature, leaves };
  });
  return { rows, leavingTables, signatures: withFrames };
}

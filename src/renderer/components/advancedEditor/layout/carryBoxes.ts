// Added boxes go where the text around them goes, as do things that were on the page before the editor was opened.
import type { AdvancedExtras, ExtraBox, TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { Obstacle } from '../../../../core/advancedEditor/layout/boxMoves';
import { type PageGeom, toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import type { FlowInputs } from '../../../../core/advancedEditor/layout/pageFlow';
import { extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import { downAt } from '../../../../core/advancedEditor/layout/standing';
import type { TypedBoxKind } from '../../../../core/advancedEditor/layout/typedPart';
import { dot, moveRect, type Point, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { sizeIn } from '../../../pdf/opening/source';
import { boxInHand, type TypedBox } from '../../../state/advancedEditor/boxInHand';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, type GoingRows, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { geomOf } from './printedPages';

/** How far the text has taken each box, in page space: from where it would stand, had nothing been changed. */
const taken = new WeakMap<ExtraBox, Point>();

type GeomOf = (pageId: string) => PageGeom | undefined;

const NOWHERE: Point = [0, 0];
/** In points. */
const LEAST = 0.01;
/** A place is looked for from which the text leads to that of the box. */
const ROUNDS = 4;

function geomFor(app: AppWindow, { page: id }: ExtraBox): PageGeom | undefined {
  const page = app.get(documentState).pages.find(page => page.id === id);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  return page && size && geomOf(size, page);
}

const placeOf = ({ x, y, width, height }: ExtraBox, geom: PageGeom) => toPageRect(geom, x, y, width, height);

function movedBy<Box extends ExtraBox>(box: Box, by: Point, geom: PageGeom): Box {
  const place = moveRect(placeOf(box, geom), by);
  const [x, y] = transformRect(viewportTransform(geom.view, 1, geom.rotation), place);
  return { ...box, x, y };
}

const from = (box: ExtraBox, [x, y]: Point, geom: PageGeom) => moveRect(placeOf(box, geom), [-x, -y]);

/** The box where it would stand, had no text moved. */
function unmoved(box: ExtraBox, geom: PageGeom): ExtraBox {
  const [dx, dy] = taken.get(box) ?? NOWHERE;
  if (!box.stood) return dx || dy ? movedBy(box, [-dx, -dy], geom) : box;
  const [x, y] = transformRect(viewportTransform(geom.view, 1, geom.rotation), box.stood);
  return { ...box, x, y };
}

/** Down to its end, on whatever page that is. */
export const wholeHeight = (box: ExtraBox) => box.height + ((box.kind === 'table' && box.onward) || 0);

/** What a page makes room for, and the tables that stand among its text. */
export function boxesInFlow(boxes: readonly ExtraBox[], geom: PageGeom): Pick<FlowInputs, 'obstacles' | 'tables'> {
  const heightOf = (rect: Rect) => {
    const [low, high] = extentsAt(rect, geom.rotation).perp;
    return high - low;
  };
  return {
    obstacles: boxes.flatMap((box): Obstacle[] => {
      if (box.stood || !box.push) return [];
      const rect = placeOf({ ...unmoved(box, geom), height: wholeHeight(box) }, geom);
      return [{ id: box.id, rect, gap: box.gap, ...(!taken.has(box) && { isNew: true as const }) }];
    }),
    tables: boxes.flatMap(box => {
      const { id, stood: rect, push, kind } = box;
      return rect ? { id, rect, grown: push ? wholeHeight(box) - heightOf(rect) : 0, canPart: kind === 'table' } : [];
    }),
  };
}

/** Whether a page flows in the same way with both: it has moved one of them itself. */
export const flowsAlike = (a: ExtraBox, b: ExtraBox) =>
  a === b || (!!a.stood && a.stood === b.stood && a.push === b.push && wholeHeight(a) === wholeHeight(b));

/** How far the text has come where a box stands. */
function comeTo(app: AppWindow, box: ExtraBox): Point {
  const flow = app.get(textFlow).pages.get(box.page)?.flow;
  const geom = flow && geomFor(app, box);
  let by = NOWHERE;
  if (flow && geom)
    for (let round = 0; round < ROUNDS; round++) by = flow.companions.withinPage(from(box, by, geom)) ?? NOWHERE;
  return by;
}

/** Of what was on its page before it became a box: `before` is where it would stand, had no text moved. */
export function noteCome(box: ExtraBox, before: ExtraBox, geom: PageGeom): void {
  const [[x, y], [left, bottom]] = [placeOf(box, geom), placeOf(before, geom)];
  taken.set(box, [x - left, y - bottom]);
}

/**
 * Where a table of an upright page stood when the editor was opened that is made of these texts. They may have become longer
 * since: its lower edge has come as far as the lowest of them.
 */
export function stoodAt(app: AppWindow, box: TableBox, texts: ReadonlySet<string>, geom: PageGeom): Rect {
  const { places = [] } = app.get(textFlow).pages.get(box.page)?.flow ?? {};
  const own = places.filter(({ block }) => texts.has(block.key));
  const [highest] = own.toSorted((a, b) => b.from[3] - a.from[3]);
  if (!highest) return from(box, comeTo(app, box), geom);
  const [left, bottom, right, top] = placeOf(box, geom);
  const [x, y] = highest.by;
  const lowest = Math.min(...own.map(({ from }) => from[1]));
  const lowestNow = Math.min(...own.map(({ from, by, longer }) => from[1] + by[1] - longer));
  return [left - x, bottom + lowest - lowestNow, right - x, top - y];
}

/**
 * Notes of boxes that are new, or that the user has moved, how far the text has come where they stand. Of those that push it,
 * its flow tells that.
 */
export function noteBoxes(app: AppWindow, former: readonly ExtraBox[] = []): void {
  for (const box of app.get(additions).boxes) {
    if (taken.has(box) || box.stood) continue;
    const old = former.find(({ id }) => id === box.id);
    const known = old && old.x === box.x && old.y === box.y && old.page === box.page && taken.get(old);
    if (known) taken.set(box, known);
    if (known || box.push) continue;
    taken.set(box, comeTo(app, box));
  }
}

/** In points: so much of a box that goes to the next page is still seen on its own. */
const LEAST_SEEN = 20;

/** As far as a box can go down without being lost from sight. */
function inSight(by: Point, rect: Rect, { view, rotation }: PageGeom): Point {
  const down = downAt(rotation, 1);
  const most = extentsAt(rect, rotation).perp[1] - extentsAt(view, rotation).perp[0] - LEAST_SEEN;
  const over = Math.min(dot(by, down) - most, dot(by, down));
  return over > 0 ? [by[0] - down[0] * over, by[1] - down[1] * over] : by;
}

/** Once the text stands elsewhere. It belongs to the change that has moved the text, and is no step of its own. */
export function carryBoxes(app: AppWindow): void {
  const { pages } = app.get(textFlow);
  const moved = new Map<ExtraBox, ExtraBox>();
  for (const box of app.get(additions).boxes) {
    const geom = geomFor(app, box);
    if (!geom) continue;
    const flow = pages.get(box.page)?.flow;
    const own = flow?.boxes.get(box.id);
    if (own && !box.stood && !taken.has(box)) taken.set(box, own.by);
    const base = unmoved(box, geom);
    const rect = placeOf(base, geom);
    const by = own ? inSight(own.by, rect, geom) : (flow?.companions.withinPage(rect) ?? NOWHERE);
    const next = movedBy(base, by, geom);
    const step: Point = [next.x - box.x, next.y - box.y];
    if (Math.hypot(...step) < LEAST) continue;
    taken.set(next, by);
    moved.set(box, next);
    const { typed } = app.get(boxInHand);
    const move = <Box extends ExtraBox>(box: Box): Box => ({ ...box, x: box.x + step[0], y: box.y + step[1] });
    if (typed?.before === box) app.set(boxInHand, { typed: typedElsewhere(typed, next, move) });
  }
  if (moved.size) app.doc.correctAdditions(extras => withMoved(extras, moved));
}

function withMoved(extras: AdvancedExtras, moved: ReadonlyMap<ExtraBox, ExtraBox>): AdvancedExtras {
  const isConcerned = extras.boxes.some(box => moved.has(box));
  return isConcerned ? { ...extras, boxes: extras.boxes.map(box => moved.get(box) ?? box) } : extras;
}

function typedElsewhere(typed: TypedBox, before: ExtraBox, move: (box: TypedBoxKind) => TypedBoxKind): TypedBox {
  const { past, present, future } = typed.history;
  const moved = (state: typeof present) => ({ ...state, box: move(state.box) });
  const history = { past: past.map(moved), present: moved(present), future: future.map(moved) };
  return { ...typed, before: before as TypedBoxKind, history };
}

interface Going {
  flowOf(pageId: string): FlowedPage | undefined;
  goesOn(pageId: string): boolean;
  /** Where some rows of a table go on. */
  rowsOf(table: string): GoingRows | undefined;
}

/** The boxes where the written pages have them. `leaving` are those that go to another page, where they would stand on their own. */
export function writtenBoxes(boxes: readonly ExtraBox[], { flowOf, goesOn, rowsOf }: Going, geomOf: GeomOf) {
  const leaving: ExtraBox[] = [];
  const staying = boxes.flatMap((box): ExtraBox[] => {
    const flow = flowOf(box.page)?.flow;
    const geom = flow && geomOf(box.page);
    if (!geom) return [box];
    const base = unmoved(box, geom);
    const rect = placeOf(base, geom);
    const along = flow.boxes.get(box.id) ?? flow.companions.alongText(rect);
    const leaves = along?.leaves && goesOn(box.page);
    const by = leaves || flow.boxes.has(box.id) ? along?.by : flow.companions.withinPage(rect);
    const placed = movedBy(base, by ?? NOWHERE, geom);
    const isThere = Math.hypot(placed.x - box.x, placed.y - box.y) < LEAST;
    const rows = leaves ? undefined : rowsOf(box.id);
    if (rows) {
      const move = (part: TableBox) =>
        isThere ? part : { ...part, x: part.x + placed.x - box.x, y: part.y + placed.y - box.y };
      leaving.push(move(rows.going));
      return [move(rows.staying)];
    }
    if (leaves) leaving.push(isThere ? box : placed);
    return leaves ? [] : [isThere ? box : placed];
  });
  return { leaving, staying };
}

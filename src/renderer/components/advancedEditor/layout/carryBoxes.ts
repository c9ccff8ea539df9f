// Added boxes go where the text around them goes, as do things that were on the page before the editor was opened.
import type { AdvancedExtras, ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { type PageGeom, toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import type { TypedBoxKind } from '../../../../core/advancedEditor/layout/typedPart';
import { moveRect, type Point, transformRect } from '../../../../core/geometry/geometry';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { sizeIn } from '../../../pdf/opening/source';
import { boxInHand, type TypedBox } from '../../../state/advancedEditor/boxInHand';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, textFlow } from '../../../state/advancedEditor/textFlow';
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

/** Notes of boxes that are new, or that the user has moved, how far the text has come where they stand. */
export function noteBoxes(app: AppWindow): void {
  const { pages } = app.get(textFlow);
  for (const box of app.get(additions).boxes) {
    if (taken.has(box)) continue;
    const flow = pages.get(box.page)?.flow;
    const geom = flow && geomFor(app, box);
    let by = NOWHERE;
    if (flow && geom)
      for (let round = 0; round < ROUNDS; round++) by = flow.companions.withinPage(from(box, by, geom)) ?? NOWHERE;
    taken.set(box, by);
  }
}

/** Once the text stands elsewhere. It belongs to the change that has moved the text, and is no step of its own. */
export function carryBoxes(app: AppWindow): void {
  const { pages } = app.get(textFlow);
  const moved = new Map<ExtraBox, ExtraBox>();
  for (const box of app.get(additions).boxes) {
    const geom = box.push ? undefined : geomFor(app, box);
    if (!geom) continue;
    const before = taken.get(box) ?? NOWHERE;
    const by = pages.get(box.page)?.flow.companions.withinPage(from(box, before, geom)) ?? NOWHERE;
    const step: Point = [by[0] - before[0], by[1] - before[1]];
    if (Math.hypot(...step) < LEAST) continue;
    const next = movedBy(box, step, geom);
    taken.set(next, by);
    moved.set(box, next);
    const { typed } = app.get(boxInHand);
    if (typed?.before === box) app.set(boxInHand, { typed: typedElsewhere(typed, box => movedBy(box, step, geom)) });
  }
  if (moved.size) app.doc.correctAdditions(extras => withMoved(extras, moved));
}

function withMoved(extras: AdvancedExtras, moved: ReadonlyMap<ExtraBox, ExtraBox>): AdvancedExtras {
  const isConcerned = extras.boxes.some(box => moved.has(box));
  return isConcerned ? { ...extras, boxes: extras.boxes.map(box => moved.get(box) ?? box) } : extras;
}

function typedElsewhere(typed: TypedBox, move: (box: TypedBoxKind) => TypedBoxKind): TypedBox {
  const { past, present, future } = typed.history;
  const moved = (state: typeof present) => ({ ...state, box: move(state.box) });
  const history = { past: past.map(moved), present: moved(present), future: future.map(moved) };
  return { ...typed, before: move(typed.before), history };
}

/** Boxes on pages whose text has moved, where they would stand without that: they go with it to other pages too. */
export function boxesUnmoved(extras: AdvancedExtras, flows: ReadonlyMap<string, FlowedPage>, geomOf: GeomOf) {
  const flowing: ExtraBox[] = [];
  const boxes = extras.boxes.filter(box => {
    const geom = !box.push && !box.link && flows.has(box.page) ? geomOf(box.page) : undefined;
    const [x, y] = taken.get(box) ?? NOWHERE;
    if (geom) flowing.push(movedBy(box, [-x, -y], geom));
    return !geom;
  });
  return { flowing, others: flowing.length ? { ...extras, boxes } : extras };
}

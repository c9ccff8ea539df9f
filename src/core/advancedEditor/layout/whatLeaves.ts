// What no longer fits on its page, and what goes along with it.
import { clamp } from '../../../shared/clamp';
import type { Point } from '../../geometry/geometry';
import { companions, type MovedText } from './besideText';
import { dropOf, type FlowStage } from './flowStage';
import { isBelow, type LeavingRows } from './leavingRows';
import { headingsAbove } from './nextColumn';
import type { LeavingParagraph, PlacedParagraph } from './pageFlow';
import type { PlacedDrawing } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import type { Standing } from './standing';
import { canGoOn, inTheirColumns } from './steps';

/** Where everything stands now. */
interface Settled {
  pushed: ReadonlyMap<string, number>;
  asides: ReadonlyMap<string, Point>;
  /** How far down a text may reach. */
  floorOf(item: Extents): number;
  leavingTables: ReadonlyMap<string, LeavingRows>;
  texts: readonly PlacedParagraph[];
  atFoot: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** Those that are no drawings of the page. */
  tables: readonly PlacedDrawing[];
}

/** No line of a paragraph stands alone on a page, as in a word processor. */
export const LEAST_TOGETHER = 2;

/** Lines are only parted where the paragraph stands as it is printed. */
function linesAbove({ block, perp, grown }: Standing, limit: number) {
  if (grown) return 0;
  const { length } = block.lines;
  const height = (perp[1] - perp[0]) / length;
  return clamp(Math.floor((perp[1] - limit + 0.5) / height), 0, length - 1);
}

/** Answers the paragraphs that leave the page, where `along` names those that have to in any case. */
function leavingTexts(stage: FlowStage, { pushed, asides, floorOf, leavingTables }: Settled) {
  const { upright, former, pushedBefore, drawnAround, isRaised, view, cannotLeave } = stage;
  const { geom } = stage.inputs;
  const standing = inTheirColumns(upright, asides, geom.rotation);
  const isLower = (item: Standing) => {
    const old = former.get(item.key);
    return (
      asides.has(item.key) || !old || dropOf(item, pushed) + item.grown > dropOf(old, pushedBefore) + old.grown + 0.01
    );
  };
  const canLeave = (item: Standing) => (isRaised || isLower(item)) && !cannotLeave(item.block);
  const isOver = (item: Standing) => item.perp[0] - dropOf(item, pushed) - item.grown < floorOf(item) - 0.5;
  const free = standing.filter(item => !drawnAround.has(item.key) && canLeave(item));
  const headings = new Set(free.filter(isOver).flatMap(text => headingsAbove(free, text)));
  /** What stands in a table goes or stays with its row; undefined for other texts. */
  const leavesWithRow = new Map(
    upright.flatMap(item => {
      const table = drawnAround.get(item.key);
      const rows = table === undefined ? undefined : leavingTables.get(table);
      return table === undefined ? [] : [[item.key, !!rows && isBelow(item, rows)] as const];
    }),
  );
  return (along: ReadonlySet<string>) =>
    standing.flatMap((item): LeavingParagraph[] => {
      const drop = dropOf(item, pushed);
      const [low, high] = [item.perp[0] - drop - item.grown, item.perp[1] - drop];
      const withRow = leavesWithRow.get(item.key);
      const isWhole = headings.has(item) || along.has(item.key) || !!withRow;
      if (!(withRow ?? (canLeave(item) && (isWhole || isOver(item))))) return [];
      const [left, right] = item.along;
      const place = { x: left - view.along[0], top: view.perp[1] - high, width: right - left, height: high - low };
      const end = view.perp[1] - floorOf(item);
      return [{ block: item.block, ...place, end, staying: isWhole ? 0 : linesAbove(item, floorOf(item) + drop) }];
    });
}

/** Pictures, comments and the like that stand on the text or beside it, and the pictures of the page among them. */
function takenAlong(stage: FlowStage, { texts, atFoot, drawings, tables }: Settled) {
  const { inputs, paragraphs, former, drawings: flowing, limitOf } = stage;
  const { things = [], geom } = inputs;
  const grownNow = new Map(paragraphs.map(({ key, grown }) => [key, grown]));
  const pictures = new Set(flowing.flatMap(item => (canGoOn(item, inputs) ? String(item.drawing.rect) : [])));
  return (leaving: readonly LeavingParagraph[]) => {
    const gone = new Set(leaving.flatMap(({ block, staying }) => (staying < LEAST_TOGETHER ? block.key : [])));
    const moved = (place: PlacedParagraph): MovedText => {
      const { key } = place.block;
      const longer = (grownNow.get(key) ?? 0) - (former.get(key)?.grown ?? 0);
      return { ...place, ...extentsAt(place.from, geom.rotation), longer, leaves: gone.has(key) };
    };
    const around = { texts: texts.map(moved), atFoot: atFoot.map(moved), things, geom, limitOf };
    const { pictureLeaves } = companions({ ...around, drawings: [] });
    const marked = drawings.map(
      (drawing): PlacedDrawing =>
        pictures.has(String(drawing.rect)) && pictureLeaves(drawing.from, drawing.by)
          ? { ...drawing, goesOn: true }
          : drawing,
    );
    return { drawings: marked, companions: companions({ ...around, drawings: [...marked, ...tables] }) };
  };
}

export function whatLeaves(stage: FlowStage, settled: Settled) {
  const [leavingWith, alongWith] = [leavingTexts(stage, settled), takenAlong(stage, settled)];
  const leaving = leavingWith(new Set());
  const along = alongWith(leaving);
  const leavingThings = [
    ...(stage.inputs.things ?? []).filter(rect => along.companions.alongText(rect)?.leaves),
    ...[...along.drawings, ...settled.tables].flatMap(({ goesOn, from }) => (goesOn ? [from] : [])),
  ];
  // « Le Maire, » goes with the signature below it.
  const above = leavingThings.flatMap(rect => along.companions.textAbove(rect)?.block.key ?? []);
  if (!above.length) return { ...along, leaving };
  const withAbove = leavingWith(new Set(above));
  return { ...alongWith(withAbove), leaving: withAbove };
}

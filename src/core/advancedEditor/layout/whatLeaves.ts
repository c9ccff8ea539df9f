// What no longer fits on its page, and what goes along with it.

import { clamp } from '../../../shared/clamp';
import { moveRect, type Point } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { companions, type MovedText } from './besideText';
import { bandsWithColumns, fromTop, highOf, SAME_HEIGHT } from './columns';
import { dropOf, type FlowStage, LEAST_TOGETHER } from './flowStage';
import { ALL_ROWS, isBelow, type LeavingRows } from './leavingRows';
import { headingsAbove } from './nextColumn';
import type { FlowInputs, LeavingParagraph, PlacedParagraph } from './pageFlow';
import { isNumberBefore } from './pageJoint';
import type { PlacedDrawing } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import type { Standing } from './standing';
import { canGoOn, inTheirColumns, type settleDrawings, textsAtEnd } from './steps';

/** Where everything stands now. */
interface Settled {
  pushed: ReadonlyMap<string, number>;
  asides: ReadonlyMap<string, Point>;
  /** How far down a text may reach. */
  floorOf(item: Extents): number;
  leavingTables: ReadonlyMap<string, LeavingRows>;
  signatures: ReturnType<typeof settleDrawings>['signatures'];
  texts: readonly PlacedParagraph[];
  atFoot: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** Those that are no drawings of the page. */
  tables: readonly PlacedDrawing[];
}

/** How many lines of a paragraph stay, as it is printed. Those of one that has changed have to be known. */
function linesAbove({ block, perp, grown }: Standing, limit: number, { parted }: FlowInputs) {
  if (grown) return parted?.get(block.key) ?? 0;
  const { length } = block.lines;
  const height = (perp[1] - perp[0]) / length;
  return clamp(Math.floor((perp[1] - limit + 0.5) / height), 0, length - 1);
}

/** Whether some of its lines stay, and the others leave. */
const isParted = ({ key, lines }: TextBlock, staying: number, { parted }: FlowInputs) =>
  parted?.has(key) ? staying > 0 : Math.min(staying, lines.length - LEAST_TOGETHER) >= LEAST_TOGETHER;

/** What has to leave in any case, by its keys. */
interface TakenAlong {
  whole: ReadonlySet<string>;
  /** Paragraphs of which at least the last lines go. */
  ends: ReadonlySet<string>;
}

const NOTHING: TakenAlong = { whole: new Set(), ends: new Set() };

/** So many lines of a paragraph stay when its last ones go. */
const stayingOf = ({ length }: { length: number }) => (length < 2 * LEAST_TOGETHER ? 0 : length - LEAST_TOGETHER);

/** For each text, what stands in the same row of a table without rules. Columns of text have no rows. */
function rowsOf(items: readonly Standing[]): ReadonlyMap<string, readonly Standing[]> {
  const rows = bandsWithColumns(items).filter(
    columns => columns.length > 1 && columns.filter(({ length }) => length > 1).length < 2,
  );
  return new Map(
    rows.flatMap(columns => {
      const row = columns.flat();
      return row.map(item => [
        item.key,
        row.filter(other => other !== item && Math.abs(other.perp[1] - item.perp[1]) < SAME_HEIGHT),
      ]);
    }),
  );
}

/** Answers the paragraphs that leave the page. */
function leavingTexts(stage: FlowStage, settled: Settled) {
  const { inputs, upright, apart, drawnAround, view, cannotLeave, forward } = stage;
  const { pushed, asides, floorOf, leavingTables } = settled;
  const { standing, isOver } = textsAtEnd(stage, settled);
  const free = standing.filter(item => !drawnAround.has(item.key) && !cannotLeave(item.block));
  const over = free.filter(isOver);
  const drawn = inTheirColumns(apart, asides, inputs.geom.rotation)
    .filter(({ inside, drawing }) => inside.size || drawing.images.length)
    .map(({ key, along, perp }): Extents & { key: string; block?: TextBlock } => ({ key, along, perp }));
  const tables = drawn.filter(({ key }) => leavingTables.get(key) === ALL_ROWS);
  const rows = rowsOf(free);
  const rowAbove = (texts: readonly Standing[]) =>
    fromTop(free.filter(({ perp, key }) => perp[0] > highOf(texts) - SAME_HEIGHT && !forward.has(key))).slice(-1);
  /** They never stay alone at the foot of the page, nor do the numbers of clauses and the other cells of a row. */
  const headingsOf = ({ whole, ends }: TakenAlong) => {
    const goes = ({ key, block }: Standing) => whole.has(key) || (ends.has(key) && !stayingOf(block.lines));
    const texts = [...over, ...free.filter(goes)];
    const headings = [...texts, ...tables].flatMap(item => headingsAbove([...free, ...drawn], item));
    const gone = texts.filter(item => {
      const fitting = goes(item) ? 0 : linesAbove(item, floorOf(item) + dropOf(item, pushed), inputs);
      return !isParted(item.block, fitting, inputs);
    });
    const numbers = free.filter(item => item.block.lines.length === 1 && gone.some(text => isNumberBefore(item, text)));
    const last = gone.length && gone.every(({ key }) => forward.has(key)) ? rowAbove(gone) : [];
    const cells = [...gone, ...last].flatMap(({ key }) => rows.get(key) ?? []);
    return new Set([...headings, ...numbers, ...last, ...cells].map(({ key }) => key));
  };
  /** What stands in a table goes or stays with its row; undefined for other texts. */
  const leavesWithRow = new Map(
    upright.flatMap(item => {
      const table = drawnAround.get(item.key);
      const rows = table === undefined ? undefined : leavingTables.get(table);
      return table === undefined ? [] : [[item.key, !!rows && isBelow(item, rows)] as const];
    }),
  );
  return (along: TakenAlong) => {
    const headings = headingsOf(along);
    return standing.flatMap((item): LeavingParagraph[] => {
      const drop = dropOf(item, pushed);
      const [low, high] = [item.perp[0] - drop - item.grown, item.perp[1] - drop];
      const withRow = leavesWithRow.get(item.key);
      const isWhole = headings.has(item.key) || along.whole.has(item.key) || !!withRow;
      const isEnd = along.ends.has(item.key);
      if (!(withRow ?? (isWhole || isEnd ? !cannotLeave(item.block) : isOver(item)))) return [];
      const [left, right] = item.along;
      const place = { x: left - view.along[0], top: view.perp[1] - high, width: right - left, height: high - low };
      const end = view.perp[1] - floorOf(item);
      const fitting = isWhole ? 0 : linesAbove(item, floorOf(item) + drop, inputs);
      const staying = isEnd ? Math.min(fitting, stayingOf(item.block.lines)) : fitting;
      return [{ block: item.block, ...place, end, staying }];
    });
  };
}

/** By their keys, the paragraphs of which nothing stays. A heading that goes along with its text stays where some of that does. */
function wholeOnes(leaving: readonly LeavingParagraph[], inputs: FlowInputs) {
  const staysInPart = ({ block, staying }: LeavingParagraph) => isParted(block, staying, inputs);
  const highest = Math.min(...leaving.flatMap(text => (staysInPart(text) ? text.top : [])));
  const stays = ({ block, top, height, end = Infinity }: LeavingParagraph) =>
    top + height < end + 0.5 && top < highest + block.fontSize / 2 && highest < Infinity;
  return new Set(leaving.flatMap(text => (staysInPart(text) || stays(text) ? [] : text.block.key)));
}

/** Pictures, comments and the like that stand on the text or beside it, and the pictures of the page among them. */
function takenAlong(stage: FlowStage, { texts, atFoot, drawings, tables }: Settled) {
  const { inputs, drawings: flowing, limitOf } = stage;
  const { things = [], movedBefore = [], geom, arrivesAt, arriving } = inputs;
  const pictures = new Set(flowing.flatMap(item => (canGoOn(item, inputs) ? String(item.drawing.rect) : [])));
  const rules = new Map(
    flowing.flatMap(({ drawing, goesWith }) => (goesWith ? [[String(drawing.rect), goesWith] as const] : [])),
  );
  /** They can go with a signature all the same. */
  const unmoved = flowing.flatMap(({ drawing, added }): PlacedDrawing[] => {
    const { rect } = drawing;
    const canGo = !added && (pictures.has(String(rect)) || rules.has(String(rect)));
    if (!canGo || drawings.some(other => String(other.rect) === String(rect))) return [];
    const before = movedBefore.find(({ zone }) => String(zone) === String(rect));
    return [{ ...drawing, from: moveRect(rect, before?.by ?? [0, 0]), by: [0, 0], ...(before && { before }) }];
  });
  return (leaving: readonly LeavingParagraph[]) => {
    const gone = wholeOnes(leaving, inputs);
    const ending = new Set(leaving.map(({ block }) => block.key));
    const moved = (place: PlacedParagraph): MovedText => ({
      ...place,
      ...extentsAt(place.from, geom.rotation),
      leaves: gone.has(place.block.key),
    });
    const around = { texts: texts.map(moved), atFoot: atFoot.map(moved), things, geom, limitOf, arrivesAt, arriving };
    const { pictureLeaves } = companions({ ...around, drawings: [] });
    const onward = (drawing: PlacedDrawing): PlacedDrawing | undefined => {
      const name = String(drawing.rect);
      const rule = rules.get(name);
      if (rule && ending.has(rule.key)) return { ...drawing, goesWith: rule };
      return pictures.has(name) && pictureLeaves(drawing.from, drawing.by) ? { ...drawing, goesOn: true } : undefined;
    };
    const marked = [
      ...drawings.map(drawing => onward(drawing) ?? drawing),
      ...unmoved.flatMap(drawing => onward(drawing) ?? []),
    ];
    return { drawings: marked, companions: companions({ ...around, drawings: [...marked, ...tables] }) };
  };
}

export function whatLeaves(stage: FlowStage, settled: Settled) {
  const [leavingWith, alongWith] = [leavingTexts(stage, settled), takenAlong(stage, settled)];
  const leaving = leavingWith(NOTHING);
  const along = alongWith(leaving);
  const leavingThings = [
    ...(stage.inputs.things ?? []).filter(rect => along.companions.alongText(rect)?.leaves),
    ...[...along.drawings, ...settled.tables].flatMap(({ goesOn, from }) => (goesOn ? [from] : [])),
  ];
  // « Le Maire, » goes with the signature below it.
  const above = leavingThings.flatMap(rect => along.companions.textAbove(rect)?.block.key ?? []);
  const gone = new Set([...above, ...leaving.map(({ block }) => block.key)]);
  const signatures = settled.signatures.filter(({ texts, leaves }) => leaves || texts.some(({ key }) => gone.has(key)));
  if (!above.length && !signatures.length) return { ...along, leaving };
  const [top] = fromTop(stage.upright);
  // A page isn't emptied for them.
  const canGo = ({ key, block }: Standing) => key !== top?.key || stayingOf(block.lines) > 0;
  const withAbove = leavingWith({
    whole: new Set([...above, ...signatures.flatMap(({ texts }) => texts.map(({ key }) => key))]),
    ends: new Set(signatures.flatMap(({ above }) => (canGo(above) ? above.key : []))),
  });
  return { ...alongWith(withAbove), leaving: withAbove };
}

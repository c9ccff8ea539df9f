// All that the steps of a page's flow look at: what is on the page, where it stands by itself, and where text has to end.
import { moveRect } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { isUnreadableText } from '../../text/unreadableText';
import { isOnLine } from './besideText';
import { forwardRows } from './carriedTotals';
import { type Bound, boundByCovers } from './coveredTogether';
import { type FlowingDrawing, flowsAlone, type PushesAround, pushesAround } from './drawnAround';
import { flowingDrawings } from './flowingDrawings';
import type { FlowInputs } from './pageFlow';
import { type Extents, extentsAt, paragraphPushes } from './pushes';
import { downwards, type EditedText, type Standing, sameAngle, standing } from './standing';
import { drawnTables } from './tablesInText';
import { type TextEnds, textEnds } from './textEnds';

/** No line of a paragraph stands alone on a page, as in a word processor. */
export const LEAST_TOGETHER = 2;

/** How far something goes down, by the keys of paragraphs and drawings. */
export type Pushes = Map<string, number>;

export interface FlowStage extends TextEnds {
  inputs: FlowInputs;
  /** What is seen of the page. */
  view: Extents;
  /** What flows between head and foot: as it is now, and as it was when the editor was opened. */
  paragraphs: readonly Standing[];
  former: ReadonlyMap<string, Standing>;
  /** Those that are still there, and of these the ones that are read as the page is. */
  present: readonly Standing[];
  upright: readonly Standing[];
  drawings: readonly FlowingDrawing[];
  /** Those that take a place of their own among the text, and in which of them a paragraph stands. */
  apart: readonly FlowingDrawing[];
  drawnAround: ReadonlyMap<string, string>;
  /** What words under black boxes are bound to. */
  bounds: readonly Bound[];
  /** The room that everything makes for what is above it: now, and when the editor was opened. */
  spaced: PushesAround;
  spacedBefore: PushesAround;
  /** How far everything had been pushed by then. */
  pushedBefore: ReadonlyMap<string, number>;
  /** By how much the space before each paragraph has changed since. */
  spacesBefore: ReadonlyMap<string, number>;
  /** Words under a black box: they go only where that goes. */
  isCovered(key: string): boolean;
  /** « À reporter », with its amounts: it doesn't leave the last row above it. */
  forward: ReadonlySet<string>;
  /** Nobody could write it on another page, where the file has only the drawing of its letters, or may see it there. */
  cannotLeave(block: TextBlock): boolean;
}

/** Texts that run in other directions don't meet. */
function spacingPushes(
  paragraphs: readonly Standing[],
  drawings: readonly FlowingDrawing[],
  rotation: number,
  page: { arriving?: number; inColumn?: boolean; limit: number; things: readonly Extents[] },
): PushesAround {
  const groups: Standing[][] = [];
  for (const paragraph of paragraphs) {
    const group = groups.find(([first]) => first && sameAngle(first.block.angle, paragraph.block.angle));
    if (group) group.push(paragraph);
    else groups.push([paragraph]);
  }
  const isUpright = ([first]: readonly Standing[]) => !!first && sameAngle(first.block.angle, rotation);
  const upright = pushesAround(groups.find(isUpright) ?? [], drawings, page);
  const others = groups.filter(group => !isUpright(group)).flatMap(group => [...paragraphPushes(group)]);
  return { pushes: new Map([...upright.pushes, ...others]), rows: upright.rows };
}

const withTexts = (own: EditedText, more?: EditedText): EditedText =>
  more ? { edits: [...own.edits, ...more.edits], boxes: new Map([...own.boxes, ...more.boxes]) } : own;

/** The drawings that flow, bound to the words that they hide. */
function drawingsOn(inputs: FlowInputs, own: readonly TextBlock[], flowing: readonly TextBlock[]) {
  const { blocks, covered = [], geom } = inputs;
  const { rotation } = geom;
  const moving = flowing.filter(({ angle }) => sameAngle(angle, rotation));
  return boundByCovers(covered, blocks, { drawings: flowingDrawings(inputs, own), moving }, rect => ({
    key: `cover ${rect}`,
    drawing: { rect, images: [] },
    ...extentsAt(rect, rotation),
    pushedBefore: 0,
    rules: { across: [], down: [] },
    inside: new Set(),
  }));
}

/** In points. */
const SMALL = 30;

/** Paragraphs with form fields on their lines, which can't leave the page. */
function besideFields(
  { fields = [], geom }: FlowInputs,
  upright: readonly Standing[],
  pushed: FlowStage['pushedBefore'],
) {
  const places = fields.map(rect => extentsAt(rect, geom.rotation));
  return new Set(
    upright.flatMap(({ key, block, isText }) => {
      const stood = extentsAt(moveRect(block.bbox, downwards(block, pushed.get(key) ?? 0)), geom.rotation);
      // A column of text only has small ones beside it, such as boxes to tick: others are those of the next column.
      const isOwn = ({ along: [from, to] }: Extents) =>
        !isText || to - from < SMALL || (to > stood.along[0] && from < stood.along[1]);
      return places.some(field => isOnLine(field, stood) && isOwn(field)) ? key : [];
    }),
  );
}

export function flowStage(inputs: FlowInputs): FlowStage {
  const { blocks, heads = [], feet, geom, arrived, arriving = 0, inColumn = false } = inputs;
  const { rotation } = geom;
  const { lift = 0 } = arrived ?? {};
  const [now, before] = [withTexts(inputs.now, arrived?.now), withTexts(inputs.before, arrived?.before)];
  const fixed = new Set([...heads, ...feet]);
  const own = blocks.filter(({ key, flowText }) => !fixed.has(key) && flowText.trim());
  const flowing = [...(arrived?.blocks ?? []), ...own];
  const { bounds, drawings: printed } = drawingsOn(inputs, own, flowing);
  const drawings = [...printed, ...drawnTables(inputs, flowing)];
  const asBefore = drawings.map(({ added, comers, ...drawing }) => drawing);
  const ends = textEnds(inputs, fixed, flowing);
  const { limit } = ends;

  const things = [...(inputs.things ?? []), ...inputs.obstacles.map(({ rect }) => rect)].map(rect =>
    extentsAt(rect, rotation),
  );

  const [paragraphs, old] = [standing(flowing, now), standing(flowing, before)];
  const former = new Map(old.map(item => [item.key, item]));
  const present = paragraphs.filter(({ isGone }) => !isGone);
  const upright = present.filter(({ block }) => sameAngle(block.angle, rotation));
  const apart = drawings.filter(flowsAlone);
  const pushedBefore = new Map([
    ...before.edits.map(({ id, style }) => [id, style?.pushed ?? 0] as const),
    ...drawings.map(({ key, pushedBefore }) => [key, pushedBefore] as const),
  ]);
  const edited = new Map(now.edits.map(({ id, text }) => [id, text]));
  const hasFields = besideFields(inputs, upright, pushedBefore);
  const isCovered = (key: string) => bounds.some(({ keys }) => keys.has(key));
  return {
    ...ends,
    inputs,
    view: extentsAt(geom.view, rotation),
    paragraphs,
    former,
    present,
    upright,
    drawings,
    apart,
    drawnAround: new Map(apart.flatMap(({ key, inside }) => [...inside].map(text => [text, key] as const))),
    bounds,
    spaced: spacingPushes(paragraphs, drawings, rotation, { arriving: lift + arriving, inColumn, limit, things }),
    spacedBefore: spacingPushes(old, asBefore, rotation, { arriving: lift, inColumn, limit, things }),
    pushedBefore,
    spacesBefore: new Map(paragraphs.map(({ key, before }) => [key, before - (former.get(key)?.before ?? 0)])),
    isCovered,
    forward: forwardRows(blocks, geom),
    cannotLeave: ({ key, flowText }) =>
      isCovered(key) || hasFields.has(key) || isUnreadableText(edited.get(key) ?? flowText),
  };
}

/** How far down a paragraph stands from its own place. */
export const dropOf = (item: Standing, pushed: ReadonlyMap<string, number>) =>
  item.before + (pushed.get(item.key) ?? 0);

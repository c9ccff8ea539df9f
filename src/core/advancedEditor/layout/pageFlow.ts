// Where the paragraphs of a page stand once all of them have made room for each other.
import { clamp } from '../../../shared/clamp';
import type { MovedRules } from '../../document/pageRef';
import { moveRect, type Point, type Rect } from '../../geometry/geometry';
import type { CoveredText } from '../../pageObjects/coveredTexts';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextEdit } from '../../text/edits/textEdit';
import type { TextBlock } from '../../text/lines/textBlocks';
import { isUnreadableText } from '../../text/unreadableText';
import type { PageGeom } from './boxObjects';
import type { Margins } from './continuation';
import { boundByCovers, pushTogether } from './coveredTogether';
import { type FlowingDrawing, pushesAround, textOf } from './drawnAround';
import { pushedTogether } from './linePieces';
import { extentsAt, obstaclePushes, type ParagraphExtents, paragraphPushes, toHundredth } from './pushes';
import { textMargins } from './textMargins';

/** The edits of a page, and where each edited paragraph would stand if nothing pushed it: by its key. */
export interface EditedText {
  edits: readonly TextEdit[];
  boxes: ReadonlyMap<string, Rect>;
}

export interface PlacedParagraph {
  block: TextBlock;
  /** Where it stood when the editor was opened. */
  from: Rect;
  /** How far it stands from there now. */
  by: Point;
}

/** Rules, fills and pictures that have moved with the text. */
export interface PlacedDrawing extends PrintedDrawing {
  /** Where they stood when the editor was opened. */
  from: Rect;
  by: Point;
  /** It goes to a further page, with the text in it. */
  leaves?: true;
}

export interface LeavingParagraph {
  block: TextBlock;
  /** Where it would stand, upright as the page is seen: from its left, and from its top down. */
  x: number;
  top: number;
  width: number;
  height: number;
  /** So many of its lines still fit on the page. */
  staying: number;
}

export interface PageFlow {
  blocks: readonly TextBlock[];
  /** How far each paragraph is pushed, by its key. */
  pushed: ReadonlyMap<string, number>;
  places: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** What no longer fits on the page. */
  leaving: readonly LeavingParagraph[];
  /** Around the text of the page. */
  margins: Margins;
}

interface FlowInputs {
  blocks: readonly TextBlock[];
  drawings?: readonly PrintedDrawing[];
  covered?: readonly CoveredText[];
  /** How far covers follow their words within a paragraph that is typed: by their places in the file. */
  coverMoves?: ReadonlyMap<string, Point>;
  /** By how much some of them had been moved when the editor was opened. */
  movedBefore?: readonly MovedRules[] | undefined;
  now: EditedText;
  /** When the editor was opened. */
  before: EditedText;
  /** What keeps its place at the foot of the page. */
  feet: ReadonlySet<string>;
  geom: PageGeom;
  /** What the text makes room for, in page space. */
  obstacles: readonly Rect[];
}

interface Standing extends ParagraphExtents {
  block: TextBlock;
  isLine: boolean;
  grown: number;
}

/** Of its line spacing: the letters of a font reach a little lower than those that are printed. */
const LEAST_GROWTH = 0.35;

/** Between the text and the foot of the page, in points. */
const ABOVE_FOOT = 6;
/** The last rule of a table lies lower than its text, and may lie lower than any text of the page. */
const BELOW_TEXT = 6;
/** So near to the foot of a page, a rule belongs to it. */
const OVER_FOOT = 15;

function standing(blocks: readonly TextBlock[], { edits, boxes }: EditedText): Standing[] {
  const byKey = new Map(edits.map(edit => [edit.id, edit]));
  return blocks.flatMap(block => {
    const edit = byKey.get(block.key);
    if (edit?.text === '') return [];
    const { key, angle } = block;
    const place = extentsAt(moveRect(block.bbox, edit?.offset ?? [0, 0]), angle);
    const { spaceBefore: before = 0, spaceAfter: after = 0 } = edit?.style ?? {};
    const box = boxes.get(key);
    const now = box && extentsAt(box, angle);
    const growth = now ? place.perp[0] - Math.max(0, before) - now.perp[0] : 0;
    const grown = growth > LEAST_GROWTH * block.lineSpacing ? growth : 0;
    // A heading may have become as wide as the table below it.
    const along =
      now && grown
        ? ([Math.min(place.along[0], now.along[0]), Math.max(place.along[1], now.along[1])] as const)
        : place.along;
    return { block, key, isLine: block.lines.length === 1, ...place, along, before: Math.max(0, before), after, grown };
  });
}

const sameAngle = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180) < 0.5;

/** Texts that run in other directions don't meet. */
function spacingPushes(paragraphs: readonly Standing[], drawings: readonly FlowingDrawing[], rotation: number) {
  const groups: Standing[][] = [];
  for (const paragraph of paragraphs) {
    const group = groups.find(([first]) => first && sameAngle(first.block.angle, paragraph.block.angle));
    if (group) group.push(paragraph);
    else groups.push([paragraph]);
  }
  const pushes = groups.map(group => {
    const isUpright = group.some(({ block }) => sameAngle(block.angle, rotation));
    return isUpright ? pushesAround(group, drawings) : pushedTogether(group, paragraphPushes);
  });
  return new Map(pushes.flatMap(group => [...group]));
}

const pushedIn = ({ edits }: EditedText) => new Map(edits.map(({ id, style }) => [id, style?.pushed ?? 0]));

/**
 * Pushes change by as much as what causes them has changed since the editor was opened: a paragraph that makes room for a
 * picture of last week still does.
 */
export function pageFlow(inputs: FlowInputs): PageFlow {
  const { blocks, covered = [], coverMoves, now, before, feet, geom, obstacles } = inputs;
  const { rotation } = geom;
  const flowing = blocks.filter(({ key, flowText }) => !feet.has(key) && flowText.trim());
  const { bounds, drawings } = boundByCovers(
    covered,
    blocks,
    { drawings: flowingDrawings(inputs, flowing), moving: flowing.filter(({ angle }) => sameAngle(angle, rotation)) },
    rect => ({
      key: `cover ${rect}`,
      drawing: { rect, images: [] },
      ...extentsAt(rect, rotation),
      pushedBefore: 0,
      inside: new Set(),
    }),
  );
  const [paragraphs, former] = [standing(flowing, now), standing(flowing, before)];
  const [spaced, spacedBefore] = [paragraphs, former].map(texts => spacingPushes(texts, drawings, rotation)) as [
    Map<string, number>,
    Map<string, number>,
  ];
  const pushedBefore = pushedIn(before);
  for (const { key, pushedBefore: push } of drawings) pushedBefore.set(key, push);
  const apart = drawings.filter(({ on }) => on === undefined);
  const pushed = new Map(
    [...paragraphs, ...apart].map(({ key }) => {
      const change = (spaced.get(key) ?? 0) - (spacedBefore.get(key) ?? 0);
      return [key, Math.max(0, (pushedBefore.get(key) ?? 0) + change)];
    }),
  );

  const upright = paragraphs.filter(({ block }) => sameAngle(block.angle, rotation));
  const inTheWay = obstacles.map(rect => extentsAt(rect, rotation));
  const drawnAround = new Map(apart.flatMap(({ key, inside }) => [...inside].map(text => [text, key] as const)));
  const withDrop = <Item extends { key: string; before?: number }>(item: Item) => ({
    ...item,
    drop: (item.before ?? 0) + (pushed.get(item.key) ?? 0),
  });
  const free = upright.filter(({ key }) => !drawnAround.has(key)).map(withDrop);
  let outOfTheWay: ReadonlyMap<string, number> = new Map();
  const freePushes = pushedTogether(free, items => {
    outOfTheWay = obstaclePushes([...items, ...apart.map(withDrop)], inTheWay);
    return outOfTheWay;
  });
  const obstructed = new Map([...outOfTheWay, ...freePushes]);
  for (const [key, push] of pushed) pushed.set(key, push + (obstructed.get(drawnAround.get(key) ?? key) ?? 0));

  const view = extentsAt(geom.view, rotation);
  const margins = textMargins(flowing, geom);
  const footTops = blocks.flatMap(({ key, bbox }) => (feet.has(key) ? extentsAt(bbox, rotation).perp[1] : []));
  const limit = Math.max(view.perp[0] + margins.bottom, ...footTops.map(top => top + ABOVE_FOOT));
  const texts = new Map(now.edits.map(({ id, text }) => [id, text]));
  const isCovered = (key: string) => bounds.some(({ keys }) => keys.has(key));
  // Nobody could write it on another page, where the file has only the drawing of its letters, or may see it there.
  const cannotLeave = ({ key, flowText }: TextBlock) => isCovered(key) || isUnreadableText(texts.get(key) ?? flowText);
  for (const { block, key, perp, before, grown } of upright) {
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] - before - grown - limit);
    if (cannotLeave(block) && (pushed.get(key) ?? 0) > most) pushed.set(key, most);
  }
  const leavingTables = new Set<string>();
  for (const { key, inside, perp, drawing } of apart) {
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] + BELOW_TEXT - limit);
    const over = (pushed.get(key) ?? 0) - most;
    if (over <= 0) continue;
    const texts = upright.filter(text => inside.has(text.key));
    if (texts.length && drawing.shapes && !texts.some(({ block }) => cannotLeave(block))) leavingTables.add(key);
    // What can't be drawn anew can't leave its page: better that text comes near it than that it isn't seen.
    else for (const moved of [key, ...inside]) pushed.set(moved, Math.max(0, (pushed.get(moved) ?? 0) - over));
  }
  const formerly = new Map(former.map(item => [item.key, item]));
  const spaces = new Map(paragraphs.map(({ key, before }) => [key, before - (formerly.get(key)?.before ?? 0)]));
  pushTogether(bounds, pushed, key => (spaces.get(key) ?? 0) - (pushedBefore.get(key) ?? 0));
  for (const [key, push] of pushed) pushed.set(key, toHundredth(push));

  const dropOf = (item: Standing, pushes: ReadonlyMap<string, number>) => item.before + (pushes.get(item.key) ?? 0);
  const standings = paragraphs.flatMap((item): PlacedParagraph[] => {
    const old = formerly.get(item.key);
    if (!old) return [];
    const dropBefore = dropOf(old, pushedBefore);
    const down = dropOf(item, pushed) - dropBefore;
    const { block } = item;
    const offset = before.edits.find(({ id }) => id === item.key)?.offset ?? [0, 0];
    const from = extended(moveRect(moveRect(block.bbox, offset), downwards(block, dropBefore)), block, old.grown);
    return [{ block, from, by: Math.abs(down) < 0.01 ? [0, 0] : downwards(block, down) }];
  });

  const isLower = (item: Standing) => {
    const old = formerly.get(item.key);
    return !old || dropOf(item, pushed) + item.grown > dropOf(old, pushedBefore) + old.grown + 0.01;
  };
  const leaving = upright.flatMap((item): LeavingParagraph[] => {
    const drop = dropOf(item, pushed);
    const [low, high] = [item.perp[0] - drop - item.grown, item.perp[1] - drop];
    const leavesWhole = leavingTables.has(drawnAround.get(item.key) ?? '');
    if ((low >= limit - 0.5 && !leavesWhole) || !isLower(item) || cannotLeave(item.block)) return [];
    const [left, right] = item.along;
    const place = { x: left - view.along[0], top: view.perp[1] - high, width: right - left, height: high - low };
    return [{ block: item.block, ...place, staying: leavesWhole ? 0 : linesAbove(item, limit + drop) }];
  });
  const drops = new Map(standings.map(({ block, by }) => [block.key, by]));
  const placed = drawings.flatMap(({ key, drawing, on, pushedBefore }): PlacedDrawing[] => {
    const drop = on === undefined ? downAt(rotation, (pushed.get(key) ?? 0) - pushedBefore) : drops.get(on);
    const along = on === undefined ? undefined : coverMoves?.get(String(drawing.rect));
    const by: Point | undefined = drop && along ? [drop[0] + along[0], drop[1] + along[1]] : drop;
    const from = moveRect(drawing.rect, downAt(rotation, pushedBefore));
    return by?.some(length => Math.abs(length) > 0.01)
      ? [{ ...drawing, from, by, ...(leavingTables.has(key) && { leaves: true }) }]
      : [];
  });
  return { blocks, pushed, places: standings, drawings: placed, leaving, margins };
}

/** Those at the foot of the page stay there. */
function flowingDrawings(
  { drawings = [], movedBefore = [], blocks, feet, geom }: FlowInputs,
  flowing: readonly TextBlock[],
) {
  const { rotation } = geom;
  const footTops = blocks.flatMap(({ key, bbox }) => (feet.has(key) ? extentsAt(bbox, rotation).perp[1] : []));
  const footTop = Math.max(-Infinity, ...footTops) + OVER_FOOT;
  return drawings.flatMap((drawing, index): FlowingDrawing[] => {
    const extents = extentsAt(drawing.rect, rotation);
    const text = textOf(drawing, flowing);
    if (!text || (extents.perp[1] < footTop && !text.inside.size && text.on === undefined)) return [];
    const by = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect))?.by ?? [0, 0];
    return [{ key: `drawing ${index}`, drawing, ...extents, pushedBefore: Math.hypot(...by), ...text }];
  });
}

/** In page space, along the paragraph's own lines. */
export const downwards = ({ angle }: TextBlock, length: number) => downAt(angle, length);

function downAt(angle: number, length: number): Point {
  const turn = (angle * Math.PI) / 180;
  return [Math.sin(turn) * length, -Math.cos(turn) * length];
}

function extended(rect: Rect, block: TextBlock, grown: number): Rect {
  const [x1, y1, x2, y2] = moveRect(rect, downwards(block, grown));
  return [Math.min(rect[0], x1), Math.min(rect[1], y1), Math.max(rect[2], x2), Math.max(rect[3], y2)];
}

/** Lines are only parted where the paragraph stands as it is printed. */
function linesAbove({ block, perp, grown }: Standing, limit: number) {
  if (grown) return 0;
  const { length } = block.lines;
  const height = (perp[1] - perp[0]) / length;
  return clamp(Math.floor((perp[1] - limit + 0.5) / height), 0, length - 1);
}

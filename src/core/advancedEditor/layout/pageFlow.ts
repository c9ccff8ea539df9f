// Where the paragraphs of a page stand once all of them have made room for each other.
import { clamp } from '../../../shared/clamp';
import type { MovedRules } from '../../document/pageRef';
import { moveRect, type Point, type Rect } from '../../geometry/geometry';
import type { CoveredText } from '../../pageObjects/coveredTexts';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import { isUnreadableText } from '../../text/unreadableText';
import type { ArrivedTexts } from './arrivedTexts';
import { companions, isOnLine, type MovedText } from './besideText';
import type { PageGeom } from './boxObjects';
import { fromTop, sharesColumn } from './columns';
import type { Margins } from './continuation';
import { boundByCovers, pushTogether } from './coveredTogether';
import { type FlowingDrawing, flowsAlone, isSeparator, middleOf, type PushesAround, pushesAround } from './drawnAround';
import { flowingDrawings } from './flowingDrawings';
import { intoNextColumns, type StandingText } from './nextColumn';
import { BELOW_TEXT, type PlacedDrawing, placedDrawings, sumOf } from './placedDrawings';
import { type Extents, extentsAt, obstaclePushes, paragraphPushes, toHundredth } from './pushes';
import {
  downAt,
  downwards,
  type EditedText,
  extended,
  LEAST_GROWTH,
  type Standing,
  sameAngle,
  standing,
} from './standing';
import { textEnds } from './textEnds';

export interface PlacedParagraph {
  block: TextBlock;
  /** Where it stood when the editor was opened. */
  from: Rect;
  /** How far it stands from there now. */
  by: Point;
}

/** No line of a paragraph stands alone on a page, as in a word processor. */
export const LEAST_TOGETHER = 2;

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
  /** Paragraphs that go to another column: how far from where that push takes them. */
  asides: ReadonlyMap<string, Point>;
  places: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** What else stands on the page goes with its text. */
  companions: ReturnType<typeof companions>;
  /** What no longer fits on the page. */
  leaving: readonly LeavingParagraph[];
  /** What keeps its place at the edges of the page. */
  heads: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** Between them and the edges of the page, text can flow. */
  margins: Margins;
}

export interface FlowInputs {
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
  /** What keeps its place at the head of the page, and at its foot. */
  heads?: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** The texts of the pages before and after. */
  beside?: readonly (readonly TextBlock[])[];
  /** Text that comes from the page before stands above its own, so high. */
  arriving?: number;
  /** What had come from there before. */
  arrived?: ArrivedTexts | undefined;
  geom: PageGeom;
  /** What the text makes room for, in page space. */
  obstacles: readonly Rect[];
  /** Where form fields stand. They can't leave their page, and what stands beside them stays with them. */
  fields?: readonly Rect[];
  /** The same of pictures, stamps and texts that were added. */
  things?: readonly Rect[];
  /** The keys of pictures of the page that can't be taken to another one. */
  held?: ReadonlySet<string>;
}

/** Texts that run in other directions don't meet. */
function spacingPushes(
  paragraphs: readonly Standing[],
  drawings: readonly FlowingDrawing[],
  rotation: number,
  page: { arriving?: number; limit: number },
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

const pushedIn = ({ edits }: EditedText) => new Map(edits.map(({ id, style }) => [id, style?.pushed ?? 0]));

/**
 * Pushes change by as much as what causes them has changed since the editor was opened: a paragraph that makes room for a
 * picture of last week still does.
 */
export function pageFlow(inputs: FlowInputs): PageFlow {
  const { blocks, covered = [], heads = new Set(), feet, geom, obstacles, arrived } = inputs;
  const { arriving = 0, fields = [], things = [], held: heldPictures = new Set() } = inputs;
  const { lift = 0 } = arrived ?? {};
  const [now, before] = [withTexts(inputs.now, arrived?.now), withTexts(inputs.before, arrived?.before)];
  const { rotation } = geom;
  const fixed = new Set([...heads, ...feet]);
  const own = blocks.filter(({ key, flowText }) => !fixed.has(key) && flowText.trim());
  const flowing = [...(arrived?.blocks ?? []), ...own];
  const { bounds, drawings } = boundByCovers(
    covered,
    blocks,
    { drawings: flowingDrawings(inputs, own), moving: flowing.filter(({ angle }) => sameAngle(angle, rotation)) },
    rect => ({
      key: `cover ${rect}`,
      drawing: { rect, images: [] },
      ...extentsAt(rect, rotation),
      pushedBefore: 0,
      rules: { across: [], down: [] },
      inside: new Set(),
    }),
  );
  const { margins, limit, limitOf, risen } = textEnds(inputs, fixed, flowing);
  const view = extentsAt(geom.view, rotation);
  const [paragraphs, former] = [standing(flowing, now), standing(flowing, before)];
  const spaced = spacingPushes(paragraphs, drawings, rotation, { arriving: lift + arriving, limit });
  const spacedBefore = spacingPushes(former, drawings, rotation, { arriving: lift, limit });
  const pushedBefore = pushedIn(before);
  for (const { key, pushedBefore: push } of drawings) pushedBefore.set(key, push);
  const apart = drawings.filter(flowsAlone);
  const pushed = new Map(
    [...paragraphs, ...apart].map(({ key }) => {
      const change = (spaced.pushes.get(key) ?? 0) - (spacedBefore.pushes.get(key) ?? 0);
      return [key, (pushedBefore.get(key) ?? 0) + change];
    }),
  );

  const standingNow = paragraphs.filter(({ isGone }) => !isGone);
  const upright = standingNow.filter(({ block }) => sameAngle(block.angle, rotation));
  const inTheWay = obstacles.map(rect => extentsAt(rect, rotation));
  const drawnAround = new Map(apart.flatMap(({ key, inside }) => [...inside].map(text => [text, key] as const)));
  const withDrop = <Item extends Extents & { key: string; before?: number }>(item: Item) => ({
    ...item,
    drop: (item.before ?? 0) + (pushed.get(item.key) ?? 0),
  });
  const free = upright.filter(({ key }) => !drawnAround.has(key));
  const obstructed = obstaclePushes([...free, ...apart].map(withDrop), inTheWay);
  for (const [key, push] of pushed) pushed.set(key, push + (obstructed.get(drawnAround.get(key) ?? key) ?? 0));

  const edited = new Map(now.edits.map(({ id, text }) => [id, text]));
  const fieldPlaces = fields.map(rect => extentsAt(rect, rotation));
  const hasFields = new Set(
    upright.flatMap(({ key, block }) => {
      const stood = extentsAt(moveRect(block.bbox, downwards(block, pushedBefore.get(key) ?? 0)), rotation);
      return fieldPlaces.some(field => isOnLine(field, stood)) ? key : [];
    }),
  );
  const isCovered = (key: string) => bounds.some(({ keys }) => keys.has(key));
  // Nobody could write it on another page, where the file has only the drawing of its letters, or may see it there.
  const cannotLeave = ({ key, flowText }: TextBlock) =>
    isCovered(key) || hasFields.has(key) || isUnreadableText(edited.get(key) ?? flowText);
  /** What stays on its page at the expense of what is above it. */
  const held: (Extents & { top: number })[] = [];
  const floorOf = (item: Extents) =>
    Math.max(
      limitOf(item),
      ...held.flatMap(low => (sharesColumn(low, item) && low.perp[0] < item.perp[0] ? low.top : [])),
    );
  for (const item of fromTop(upright).reverse()) {
    const { block, key, along, perp, before, grown, spacing } = item;
    if (!cannotLeave(block)) continue;
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] - before - grown - floorOf(item));
    if ((pushed.get(key) ?? 0) <= most) continue;
    pushed.set(key, most);
    held.push({ along, perp, top: perp[1] - before - most - LEAST_GROWTH * spacing });
  }
  const rows = new Map(spaced.rows);
  const grownBy = (key: string) => sumOf(spaced.rows.get(key)) - sumOf(spacedBefore.rows.get(key));
  const leavingTables = new Set<string>();
  const canGoOn = ({ inside, drawing: { images, shapes } }: FlowingDrawing) =>
    !inside.size && images.length > 0 && shapes?.length === 0 && !images.some(({ key }) => heldPictures.has(key));
  for (const item of apart) {
    const { key, inside, perp, drawing } = item;
    if (isSeparator(item)) {
      const beyond = (pushed.get(key) ?? 0) + grownBy(key) - Math.max(0, perp[0] - limitOf(item));
      if (beyond > 0) rows.set(key, [...(rows.get(key) ?? []), { low: middleOf(item), by: -beyond }]);
      continue;
    }
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] - grownBy(key) + BELOW_TEXT - limitOf(item));
    const over = (pushed.get(key) ?? 0) - most;
    if (over <= 0 || canGoOn(item)) continue;
    const texts = upright.filter(text => inside.has(text.key));
    const isPlain = drawing.shapes && !drawing.images.length;
    if (texts.length && isPlain && !texts.some(({ block }) => cannotLeave(block))) leavingTables.add(key);
    // What can't be drawn anew can't leave its page: better that text comes near it than that it isn't seen.
    else for (const moved of [key, ...inside]) pushed.set(moved, (pushed.get(moved) ?? 0) - over);
  }
  const formerly = new Map(former.map(item => [item.key, item]));
  const spaces = new Map(paragraphs.map(({ key, before }) => [key, before - (formerly.get(key)?.before ?? 0)]));
  pushTogether(bounds, pushed, key => (spaces.get(key) ?? 0) - (pushedBefore.get(key) ?? 0));
  for (const [key, push] of risen) if (push) pushed.set(key, (pushedBefore.get(key) ?? 0) + push);
  const dropOf = (item: Standing, pushes: ReadonlyMap<string, number>) => item.before + (pushes.get(item.key) ?? 0);
  const standsNow = (item: Standing) => {
    const drop = dropOf(item, pushed);
    return { ...item, perp: [item.perp[0] - drop - item.grown, item.perp[1] - drop] as const };
  };
  const canMove = ({ block, key }: StandingText) => !drawnAround.has(key) && !cannotLeave(block);
  const columns = intoNextColumns(upright.map(standsNow), limitOf, canMove);
  for (const [key, push] of columns?.pushes ?? []) pushed.set(key, (pushed.get(key) ?? 0) + push);
  const asides = new Map(
    Array.from(columns?.moves ?? [], ([key, [along, down]]) => {
      const [x, y] = downAt(rotation, down);
      const [dx, dy] = downAt(rotation + 90, along);
      return [key, [x + dx, y + dy] as Point];
    }),
  );
  for (const [key, push] of pushed) pushed.set(key, toHundredth(push));

  const standings = standingNow.flatMap((item): PlacedParagraph[] => {
    const old = formerly.get(item.key);
    if (!old) return [];
    const dropBefore = dropOf(old, pushedBefore);
    const down = dropOf(item, pushed) - dropBefore;
    const { block } = item;
    const offset = before.edits.find(({ id }) => id === item.key)?.offset ?? [0, 0];
    const from = extended(moveRect(moveRect(block.bbox, offset), downwards(block, dropBefore)), block, old.grown);
    const [x, y] = Math.abs(down) < 0.01 ? [0, 0] : downwards(block, down);
    const [dx, dy] = asides.get(item.key) ?? [0, 0];
    return [{ block, from, by: [x + dx, y + dy] }];
  });

  const isLower = (item: Standing) => {
    const old = formerly.get(item.key);
    return !old || dropOf(item, pushed) + item.grown > dropOf(old, pushedBefore) + old.grown + 0.01;
  };
  const isRaised = [...risen.values()].some(push => push < 0);
  const canLeave = (item: Standing) => !asides.has(item.key) && (isRaised || isLower(item)) && !cannotLeave(item.block);
  const isOver = (item: Standing) => item.perp[0] - dropOf(item, pushed) - item.grown < floorOf(item) - 0.5;
  const heading = headingLeft(free.filter(canLeave), isOver);
  const leavingWith = (along: ReadonlySet<string>) =>
    upright.flatMap((item): LeavingParagraph[] => {
      const drop = dropOf(item, pushed);
      const [low, high] = [item.perp[0] - drop - item.grown, item.perp[1] - drop];
      const isWhole = item === heading || along.has(item.key) || leavingTables.has(drawnAround.get(item.key) ?? '');
      if (!canLeave(item) || !(isWhole || isOver(item))) return [];
      const [left, right] = item.along;
      const place = { x: left - view.along[0], top: view.perp[1] - high, width: right - left, height: high - low };
      return [{ block: item.block, ...place, staying: isWhole ? 0 : linesAbove(item, floorOf(item) + drop) }];
    });
  const placed = placedDrawings(drawings, inputs, {
    pushed,
    texts: new Map(standings.map(({ block, by }) => [block.key, by])),
    rows,
    rowsBefore: spacedBefore.rows,
    leaving: leavingTables,
    risen,
  });
  const grownNow = new Map(paragraphs.map(({ key, grown }) => [key, grown]));
  const pictures = new Set(drawings.flatMap(item => (canGoOn(item) ? String(item.drawing.rect) : [])));

  function takenAlong(leaving: readonly LeavingParagraph[]) {
    const gone = new Set(leaving.flatMap(({ block, staying }) => (staying < LEAST_TOGETHER ? block.key : [])));
    const texts = standings.map((place): MovedText => {
      const { key } = place.block;
      const longer = (grownNow.get(key) ?? 0) - (formerly.get(key)?.grown ?? 0);
      return { ...place, ...extentsAt(place.from, rotation), longer, leaves: gone.has(key) };
    });
    const around = { texts, things, geom, limitOf };
    const { pictureLeaves } = companions({ ...around, drawings: [] });
    const marked = placed.map(
      (drawing): PlacedDrawing =>
        pictures.has(String(drawing.rect)) && pictureLeaves(drawing.from, drawing.by)
          ? { ...drawing, goesOn: true }
          : drawing,
    );
    return { drawings: marked, companions: companions({ ...around, drawings: marked }) };
  }
  let leaving = leavingWith(new Set());
  let along = takenAlong(leaving);
  const leavingThings = [
    ...things.filter(rect => along.companions.alongText(rect)?.leaves),
    ...along.drawings.flatMap(({ goesOn, from }) => (goesOn ? [from] : [])),
  ];
  const above = leavingThings.flatMap(rect => along.companions.textAbove(rect)?.block.key ?? []);
  if (above.length) {
    leaving = leavingWith(new Set(above));
    along = takenAlong(leaving);
  }
  return { blocks, pushed, asides, places: standings, ...along, leaving, heads, feet, margins };
}

/** In points. */
const LARGER = 0.5;

/** The heading of what leaves the page goes along, rather than stay alone. */
function headingLeft(texts: readonly Standing[], isOver: (text: Standing) => boolean): Standing | undefined {
  const sorted = fromTop(texts);
  const at = sorted.findIndex(isOver);
  const [heading, first] = [sorted[at - 1], sorted[at]];
  if (!heading || !first) return undefined;
  const [{ block: a }, { block: b }] = [heading, first];
  const isHeading = a.fontSize > b.fontSize + LARGER || (a.bold && !b.bold);
  return isHeading && a.lines.length < 3 && !/[.,;]\s*$/.test(a.flowText) ? heading : undefined;
}

/** Lines are only parted where the paragraph stands as it is printed. */
function linesAbove({ block, perp, grown }: Standing, limit: number) {
  if (grown) return 0;
  const { length } = block.lines;
  const height = (perp[1] - perp[0]) / length;
  return clamp(Math.floor((perp[1] - limit + 0.5) / height), 0, length - 1);
}

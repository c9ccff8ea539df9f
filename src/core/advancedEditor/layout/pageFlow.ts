// Where the paragraphs of a page stand once all of them have made room for each other.
import { clamp } from '../../../shared/clamp';
import type { MovedPart, MovedRules } from '../../document/pageRef';
import { boundsOf, dot, inflate, moveRect, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import type { CoveredText } from '../../pageObjects/coveredTexts';
import { moveAt } from '../../pageObjects/moveAt';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextEdit } from '../../text/edits/textEdit';
import type { TextBlock } from '../../text/lines/textBlocks';
import { isUnreadableText } from '../../text/unreadableText';
import { isOnLine, moveBesideText } from './besideText';
import type { PageGeom } from './boxObjects';
import { fromTop, sharesColumn } from './columns';
import type { Margins } from './continuation';
import { boundByCovers, pushTogether } from './coveredTogether';
import {
  type FlowingDrawing,
  flowsAlone,
  isSeparator,
  middleOf,
  type PushesAround,
  pushesAround,
  textOf,
} from './drawnAround';
import { ABOVE_NOTE, isAtFoot, textMargins } from './feet';
import { intoNextColumns, type StandingText } from './nextColumn';
import { type Extents, extentsAt, obstaclePushes, paragraphPushes, rectAt, toHundredth } from './pushes';
import { type FlowingText, type GrownRow, type Rules, rulesOf } from './tableRows';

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
  /** How its rules had moved by then. */
  before?: MovedRules;
  /** What of it has gone farther than that since the file was written, in the places of the file. */
  parts?: readonly MovedPart[];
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
  /** Paragraphs that go to another column: how far from where that push takes them. */
  asides: ReadonlyMap<string, Point>;
  places: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** How far form fields go with the text beside them: by their places. */
  fields: ReadonlyMap<string, Point>;
  /** What no longer fits on the page. */
  leaving: readonly LeavingParagraph[];
  /** What keeps its place at the edges of the page. */
  heads: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** Between them and the edges of the page, text can flow. */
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
  /** What keeps its place at the head of the page, and at its foot. */
  heads?: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** The texts of the pages before and after. */
  beside?: readonly (readonly TextBlock[])[];
  /** Text that comes from the page before stands above its own, so high. */
  arriving?: number;
  geom: PageGeom;
  /** What the text makes room for, in page space. */
  obstacles: readonly Rect[];
  /** Where form fields stand. They can't leave their page, and what stands beside them stays with them. */
  fields?: readonly Rect[];
}

/** Of its line spacing: the letters of a font reach a little lower than those that are printed. */
const LEAST_GROWTH = 0.35;

/** In points: the last rule of a table lies lower than its text, and may lie lower than any text of the page. */
const BELOW_TEXT = 6;
/** A text has as many lines, each so many times as long as its letters are high. */
const [TEXT_LINES, TEXT_WIDTH] = [3, 10];

type Standing = FlowingText & { block: TextBlock; grown: number };

function standing(blocks: readonly TextBlock[], { edits, boxes }: EditedText): Standing[] {
  const byKey = new Map(edits.map(edit => [edit.id, edit]));
  return blocks.map(block => {
    const edit = byKey.get(block.key);
    const { key, angle, lineSpacing: spacing, lines, fontSize } = block;
    const offset = edit?.offset ?? [0, 0];
    const place = extentsAt(moveRect(block.bbox, offset), angle);
    const { spaceBefore: before = 0, spaceAfter: after = 0 } = edit?.style ?? {};
    const box = boxes.get(key);
    const now = edit?.text !== '' && box && extentsAt(box, angle);
    const growth = now ? place.perp[0] - Math.max(0, before) - now.perp[0] : 0;
    const grown = Math.abs(growth) > LEAST_GROWTH * spacing ? growth : 0;
    // A heading may have become as wide as the table below it.
    const along =
      now && grown
        ? ([Math.min(place.along[0], now.along[0]), Math.max(place.along[1], now.along[1])] as const)
        : place.along;
    const up = downAt(angle, -1);
    const [last = place.perp[0]] = lines.slice(-1).map(({ origin }) => dot(origin, up) + dot(offset, up));
    const isText = lines.length >= TEXT_LINES && place.along[1] - place.along[0] > TEXT_WIDTH * fontSize;
    return {
      block,
      key,
      ...place,
      along,
      before: Math.max(0, before),
      after,
      grown,
      base: last,
      spacing,
      ...(isText && { isText }),
      ...(edit?.text === '' && { isGone: true as const }),
    };
  });
}

const sameAngle = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180) < 0.5;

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

const pushedIn = ({ edits }: EditedText) => new Map(edits.map(({ id, style }) => [id, style?.pushed ?? 0]));

/** What has grown at the foot of a page reaches higher, and so does all that stands above it there. */
function risenFeet(feet: readonly Standing[], former: readonly Standing[]) {
  const before = new Map(former.map(({ key, grown }) => [key, grown]));
  const more = feet.map(({ key, base, grown }) => ({ base, grown: grown - (before.get(key) ?? 0) }));
  return new Map(
    feet.map(({ key, base }) => [
      key,
      -more.reduce((sum, other) => (other.base < base + 1 ? sum + other.grown : sum), 0),
    ]),
  );
}

/**
 * Pushes change by as much as what causes them has changed since the editor was opened: a paragraph that makes room for a
 * picture of last week still does.
 */
export function pageFlow(inputs: FlowInputs): PageFlow {
  const { blocks, covered = [], coverMoves, now, before, heads = new Set(), feet, geom, obstacles } = inputs;
  const { beside = [], arriving = 0, fields = [] } = inputs;
  const { rotation } = geom;
  const fixed = new Set([...heads, ...feet]);
  const flowing = blocks.filter(({ key, flowText }) => !fixed.has(key) && flowText.trim());
  const { bounds, drawings } = boundByCovers(
    covered,
    blocks,
    { drawings: flowingDrawings(inputs, flowing), moving: flowing.filter(({ angle }) => sameAngle(angle, rotation)) },
    rect => ({
      key: `cover ${rect}`,
      drawing: { rect, images: [] },
      ...extentsAt(rect, rotation),
      pushedBefore: 0,
      rules: { across: [], down: [] },
      inside: new Set(),
    }),
  );
  const footBlocks = blocks.filter(({ key, angle }) => feet.has(key) && sameAngle(angle, rotation));
  const footTexts = standing(footBlocks, now);
  const risen = risenFeet(footTexts, standing(footBlocks, before));
  const margins = textMargins(blocks, geom, fixed, beside, inputs.drawings);
  const view = extentsAt(geom.view, rotation);
  const limit = view.perp[0] + margins.bottom - Math.min(0, ...risen.values());
  const footPlaces = footTexts.map(({ key, along, perp }) => ({
    along,
    perp,
    rise: -Math.min(0, risen.get(key) ?? 0),
  }));
  const texts = flowing.map(({ bbox }) => extentsAt(bbox, rotation));
  /** Notes may stand under one column only, beside the text of the next one. */
  const limitOf = (item: Extents) => {
    const own = footPlaces.filter(foot => sharesColumn(foot, item));
    const end = view.perp[0] + margins.bottom;
    if (!own.length) return end;
    const lowest = Math.min(...texts.filter(text => sharesColumn(text, item)).map(({ perp }) => perp[0]));
    const above = Math.max(...own.map(({ perp }) => perp[1])) + ABOVE_NOTE;
    return Math.max(end, Math.min(lowest, above)) + Math.max(...own.map(({ rise }) => rise));
  };

  const [paragraphs, former] = [standing(flowing, now), standing(flowing, before)];
  const spaced = spacingPushes(paragraphs, drawings, rotation, { arriving, limit });
  const spacedBefore = spacingPushes(former, drawings, rotation, { limit });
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
  for (const item of apart) {
    const { key, inside, perp, drawing } = item;
    if (isSeparator(item)) {
      const beyond = (pushed.get(key) ?? 0) + grownBy(key) - Math.max(0, perp[0] - limitOf(item));
      if (beyond > 0) rows.set(key, [...(rows.get(key) ?? []), { low: middleOf(item), by: -beyond }]);
      continue;
    }
    const most = Math.max(pushedBefore.get(key) ?? 0, perp[0] - grownBy(key) + BELOW_TEXT - limitOf(item));
    const over = (pushed.get(key) ?? 0) - most;
    if (over <= 0) continue;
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
  const isRaised = footPlaces.some(({ rise }) => rise > 0);
  const canLeave = (item: Standing) => !asides.has(item.key) && (isRaised || isLower(item)) && !cannotLeave(item.block);
  const isOver = (item: Standing) => item.perp[0] - dropOf(item, pushed) - item.grown < floorOf(item) - 0.5;
  const heading = headingLeft(free.filter(canLeave), isOver);
  const leaving = upright.flatMap((item): LeavingParagraph[] => {
    const drop = dropOf(item, pushed);
    const [low, high] = [item.perp[0] - drop - item.grown, item.perp[1] - drop];
    const leavesWhole = item === heading || leavingTables.has(drawnAround.get(item.key) ?? '');
    if (!canLeave(item) || !(leavesWhole || isOver(item))) return [];
    const [left, right] = item.along;
    const place = { x: left - view.along[0], top: view.perp[1] - high, width: right - left, height: high - low };
    return [{ block: item.block, ...place, staying: leavesWhole ? 0 : linesAbove(item, floorOf(item) + drop) }];
  });
  const drops = new Map(standings.map(({ block, by }) => [block.key, by]));
  const placed = drawings.flatMap(({ key, drawing, on, pushedBefore }): PlacedDrawing[] => {
    const drop = on === undefined ? downAt(rotation, (pushed.get(key) ?? 0) - pushedBefore) : drops.get(on);
    const along = on === undefined ? undefined : coverMoves?.get(String(drawing.rect));
    const by: Point = drop && along ? [drop[0] + along[0], drop[1] + along[1]] : (drop ?? [0, 0]);
    const old = inputs.movedBefore?.find(({ zone }) => String(zone) === String(drawing.rect));
    const from = old
      ? boundsOf(rectCorners(drawing.rect).map(([x, y]) => [x + moveAt([x, y], old)[0], y + moveAt([x, y], old)[1]]))
      : drawing.rect;
    const parts = partsOf(drawing, inputs, rows.get(key), spacedBefore.rows.get(key));
    return parts || by.some(length => Math.abs(length) > 0.01)
      ? [
          {
            ...drawing,
            from,
            by,
            ...(old && { before: old }),
            ...(parts && { parts }),
            ...(leavingTables.has(key) && { leaves: true }),
          },
        ]
      : [];
  });
  const moved = upright.flatMap(({ key, block, grown }) => {
    const place = standings.find(other => other.block === block);
    const longer = grown - (formerly.get(key)?.grown ?? 0);
    return place ? { ...extentsAt(place.from, rotation), by: place.by, longer } : [];
  });
  const down = downAt(rotation, 1);
  return {
    blocks,
    pushed,
    asides,
    places: standings,
    fields: new Map(fields.map(field => [String(field), moveBesideText(field, moved, rotation, down)])),
    drawings: [...placed, ...risenRules(inputs, risen)],
    leaving,
    heads,
    feet,
    margins,
  };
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

/** The rule over footnotes stays over them. */
function risenRules(
  { drawings = [], movedBefore = [], blocks, feet, geom }: FlowInputs,
  risen: ReadonlyMap<string, number>,
) {
  if (![...risen.values()].some(Boolean)) return [];
  const places = blocks.flatMap(({ key, bbox }) => (feet.has(key) ? { key, ...extentsAt(bbox, geom.rotation) } : []));
  return drawings.flatMap((drawing): PlacedDrawing[] => {
    const { perp } = extentsAt(drawing.rect, geom.rotation);
    const below = places.filter(foot => foot.perp[0] < perp[0]).map(({ key }) => risen.get(key) ?? 0);
    const push = below.length && isAtFoot(drawing.rect, places, geom) ? Math.min(...below) : 0;
    const before = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect))?.by ?? [0, 0];
    const from = moveRect(drawing.rect, before);
    return push ? [{ ...drawing, from, by: downAt(geom.rotation, push) }] : [];
  });
}

const sumOf = (rows: readonly GrownRow[] = []) => rows.reduce((sum, { by }) => sum + by, 0);

/** What lies below the rows that have grown, with how far it had gone before; nothing where none has changed. */
function partsOf(
  { rect }: PrintedDrawing,
  { movedBefore = [], geom: { rotation } }: FlowInputs,
  rows: readonly GrownRow[] = [],
  before: readonly GrownRow[] = [],
): MovedPart[] | undefined {
  const changes = new Map<number, number>();
  const change = ({ low, by }: GrownRow, sign: number) => changes.set(low, (changes.get(low) ?? 0) + sign * by);
  for (const row of rows) change(row, 1);
  for (const row of before) change(row, -1);
  const changed = [...changes].filter(([, by]) => Math.abs(by) > 0.01);
  if (!changed.length) return undefined;
  const { along, perp } = extentsAt(inflate(rect, BELOW_TEXT), rotation);
  const old = movedBefore.find(({ zone }) => String(zone) === String(rect))?.parts ?? [];
  const parts = new Map(old.map(part => [String(part.zone), part]));
  for (const [low, by] of changed) {
    const zone = rectAt({ along, perp: [perp[0], low] }, rotation);
    const [x, y] = parts.get(String(zone))?.by ?? [0, 0];
    const [dx, dy] = downAt(rotation, by);
    parts.set(String(zone), { zone, by: [x + dx, y + dy] });
  }
  return [...parts.values()].filter(({ by }) => Math.hypot(...by) > 0.01);
}

/** Of the height of a page: a box without rows that is higher is a ground or a frame, whatever flows in it. */
const TALL = 0.5;

const isGround = ({ perp: [low, high] }: Extents, { across }: Rules, tall: number) =>
  high - low > tall && !across.some(({ perp }) => perp[0] > low + BELOW_TEXT && perp[1] < high - BELOW_TEXT);

/** Those at the edges of the page stay there. */
function flowingDrawings(
  { drawings = [], movedBefore = [], blocks, feet, heads, geom }: FlowInputs,
  flowing: readonly TextBlock[],
) {
  const { rotation } = geom;
  const placesOf = (keys?: ReadonlySet<string>) =>
    blocks.flatMap(({ key, bbox }) => (keys?.has(key) ? extentsAt(bbox, rotation) : []));
  const footPlaces = placesOf(feet);
  const head = Math.min(...placesOf(heads).map(({ perp }) => perp[0]));
  const [bottom, top] = extentsAt(geom.view, rotation).perp;
  const tall = TALL * (top - bottom);
  return drawings.flatMap((drawing, index): FlowingDrawing[] => {
    const extents = extentsAt(drawing.rect, rotation);
    const text = textOf(drawing, flowing);
    const isAtEdge = isAtFoot(drawing.rect, footPlaces, geom) || extents.perp[1] > head;
    if (!text || (isAtEdge && !text.inside.size && text.on === undefined)) return [];
    const by = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect))?.by ?? [0, 0];
    const pushedBefore = dot(by, downAt(rotation, 1));
    const rules = rulesOf(drawing.shapes, rotation);
    const isBehind = text.inside.size > 0 && isGround(extents, rules, tall);
    return [
      {
        key: `drawing ${index}`,
        drawing,
        ...extents,
        pushedBefore,
        rules,
        ...text,
        ...(isBehind && { isGround: true as const }),
      },
    ];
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

// What no longer fits on its page, and how it comes to another one with all that lies on it.

import { compact, unlessEmpty } from '../../../shared/compact';
import { type AddedImage, type AddedObject, type AddedText, translateObject } from '../../addedObjects/addedObject';
import type { Annotation } from '../../comments/annotation';
import { withoutOrigin } from '../../comments/copyComment';
import { withProposals } from '../../comments/proposals';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import { isShownByFile } from '../../comments/takenComment';
import type { PageRef } from '../../document/pageRef';
import { isWithin } from '../../geometry/boxes';
import {
  centerOf,
  inflate,
  intersect,
  isInRect,
  moveRect,
  normalizeRect,
  type Point,
  type Rect,
  shareInside,
  transformRect,
  unionOf,
} from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import type { NewLink } from '../../links/newLink';
import { setTextEdit } from '../../opening/pageEdits';
import { blankEdit } from '../../pageObjects/objectEdit';
import { addZones, keepRedactions, type Zone, zonesOf } from '../../redaction/zones';
import { editOf, makeEdit } from '../../text/edits/makeEdit';
import type { TextEdit } from '../../text/edits/textEdit';
import type { WrittenLine } from '../../text/edits/writtenLines';
import type { TextBlock } from '../../text/lines/textBlocks';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { arrivedObjects, arrivedText, flowingObjects } from './arrivedTexts';
import { type PageGeom, toPageRect } from './boxObjects';
import { type ContinuedText, continuedObject, isLeavingNote, type LeavingLine, type LeavingText } from './continuation';
import { continuedShapes, type DrawnTable, leavingTables, tableParts, withRules } from './continuedTables';
import { LEAST_TOGETHER } from './flowStage';
import { isPartOf } from './laidOut';
import { LEAST_COVERED, markedWords } from './marksAlong';
import { numberedAnew, numbersOf } from './noteNumbers';
import { lineFrom, partOf, partsOfNotes, ruleOver, type SeenNote, type SeenText, withNotes } from './notesAlong';
import type { LeavingParagraph, PageFlow } from './pageFlow';
import { extentsAt } from './pushes';
import type { FirstHeading } from './repeatedHeading';

/** How a paragraph looks from one of its letters on, as an added text. */
export type LeavingLook = (
  block: TextBlock,
  edit: TextEdit,
  from: number,
) => Pick<LeavingText, 'text' | 'style' | 'spans'>;

/** The lines of each paragraph that leaves, by its key: see `writtenLines`. */
export type LinesOf = ReadonlyMap<string, readonly WrittenLine[]>;

interface Lying<Item> {
  item: Item;
  on: LeavingText;
  /** Where it would be seen on its page. */
  area: Rect;
}

/** What leaves a page. */
export interface Leavings {
  /** Those without letters are the places of what stands between the others. */
  texts: readonly LeavingText[];
  objects: readonly Lying<AddedObject>[];
  tables: readonly DrawnTable[];
  comments: readonly Lying<Annotation>[];
  links: readonly Lying<NewLink>[];
  zones: readonly Lying<Zone>[];
}

/** Where the lines of a paragraph that leave would stand, from the top left corner of the page as it is seen. */
export function leavingLines(
  { block, top, height }: Pick<LeavingParagraph, 'block' | 'top' | 'height'>,
  edit: TextEdit,
  written: readonly WrittenLine[],
  { view }: PageGeom,
): LeavingLine[] {
  const { angle, bbox, lines } = block;
  const origins = lines.map(({ origin }) => extentsAt([...origin, ...origin], angle));
  const moved = extentsAt([...edit.offset, ...edit.offset], angle).along[0];
  const left = Math.min(...origins.map(({ along }) => along[0])) + moved - extentsAt(view, angle).along[0];
  const ascent = extentsAt(bbox, angle).perp[1] - (origins[0]?.perp[1] ?? 0);
  const lastDown = written.at(-1)?.down ?? 0;
  const letters = Math.max(ascent, height - lastDown);
  return written.map((line, at) => {
    const end = edit.text.slice(line.start, written[at + 1]?.start).trimEnd().length + line.start;
    const lineTop = top + line.down;
    return {
      ...{ start: line.start, end, left: left + line.left, width: line.width, itemIndent: line.itemIndent },
      words: line.words?.map(([from, to]) => [left + from, left + to] as const),
      ...(line.hyphen && { hyphen: true }),
      ...{ top: lineTop, baseline: lineTop + ascent, bottom: lineTop + letters },
    };
  });
}

/** With as many lines of each paragraph on the page as fit there. A table leaves with all of its text. */
export function partedParagraphs(
  page: PageRef,
  flow: PageFlow,
  linesOf: LinesOf,
  geom: PageGeom,
): readonly LeavingParagraph[] {
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const [low, high] = extentsAt(geom.view, geom.rotation).perp;
  const limit = high - low - flow.margins.bottom + 0.5;
  const tables = leavingTables(flow, toShown);
  const parted = flow.leaving.map(paragraph => {
    const { block } = paragraph;
    const inTable = tables.some(table => isIn(table, paragraph));
    if (inTable) return { ...paragraph, staying: 0, fits: false };
    const edit = makeEdit(block, editOf(page, block), {});
    const lines = leavingLines(paragraph, edit, linesOf.get(block.key) ?? [], geom);
    const fitting = lines.findIndex(({ bottom }) => bottom > Math.min(limit, (paragraph.end ?? Infinity) + 0.5));
    const staying = Math.min(fitting < 0 ? lines.length : fitting, lines.length - LEAST_TOGETHER);
    const own = staying < LEAST_TOGETHER ? 0 : staying;
    return { ...paragraph, staying: own, goesFrom: lines[own]?.top, fits: fitting < 0 };
  });
  // A heading or a number that goes along with its text stays where some of that does.
  const highest = Math.min(...parted.flatMap(({ staying, top }) => (staying ? top : [])));
  return parted.flatMap(({ fits, ...paragraph }) =>
    fits && paragraph.top < highest + paragraph.block.fontSize / 2 && highest < Infinity ? [] : paragraph,
  );
}

/** By the keys of pictures of a page: as they look, and where, before the text makes room. */
export type LeavingPictures = ReadonlyMap<string, Pick<AddedImage, 'rect' | 'format' | 'binary'>>;

interface Leaving {
  /** The page before its text has made room. */
  stood: PageRef;
  geom: PageGeom;
  lookOf: LeavingLook;
  linesOf: LinesOf;
  pictures?: LeavingPictures;
  /** The ids of the boxes that leave, which stand on the page already. */
  boxes?: readonly string[];
  /** The heading of a table that the next page repeats: it has no other one there. */
  heading?: FirstHeading | undefined;
}

/** The page without what leaves it, and that. */
export function takeLeavings(
  page: PageRef,
  pageFlow: PageFlow,
  leaving: Leaving,
): { left: PageRef; leavings: Leavings } {
  const { stood, geom, pictures = new Map() } = leaving;
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const flow = withRules(pageFlow, toShown);
  const shown = (rect: Rect) => transformRect(toShown, normalizeRect(...rect));
  const tables = leavingTables(flow, toShown).map(table => belowHeading(table, flow, leaving.heading));
  const { written, texts } = takeTexts(withoutDrawings(page, flow, pictures), flow, tables, leaving);
  const { lying, linkOn, putAmong } = lyingOn(texts, flow, shown);
  const frame = frameTexts(flow);
  const whole = wholeBoxes(texts, written.objects, shown, [
    ...(leaving.boxes ?? []),
    ...Array.from(flow.boxes, ([id, { leaves }]) => (leaves ? id : [])).flat(),
  ]);

  const before = placesOn(stood);
  const { flows } = flowingObjects(flow);
  const objects = written.objects.map(object =>
    flows(object) || isOfPage(flow, before.get(object.id))
      ? undefined
      : (whole(object) ?? lying(object, object.rect, before.get(object.id))),
  );
  const taken = leavingPictures(flow, pictures).map(({ key, by, picture }) => {
    const rect = moveRect(picture.rect, by);
    const id = `${page.id}-${key}`;
    return putAmong<AddedImage>(
      { ...picture, kind: 'image', id, rect, rotation: geom.rotation, opacity: 1 },
      shown(rect),
    );
  });
  const boundsBefore = new Map(stood.annotations.map(comment => [comment.id, annotationBounds(comment)]));
  const comments = withProposals(written).map(comment =>
    isShownByFile(comment, written) || isOfPage(flow, boundsBefore.get(comment.id))
      ? undefined
      : lying(comment, annotationBounds(comment), before.get(comment.id)),
  );
  const links = written.newLinks.map(link => linkOn(link, before.get(link.id) ?? link.origin?.read.rect));
  const zones = zonesOn(page, texts, { shown, stood, frame });
  const left = withoutZones(written, page, zones, { texts, shown, geom, stood, frame });
  const staying = <Item>(items: readonly Item[], gone: readonly unknown[]) =>
    gone.some(Boolean) ? items.filter((_, at) => !gone[at]) : items;
  const known = <Item>(items: readonly (Item | undefined)[]) => items.filter(item => item !== undefined);
  return {
    left: {
      ...left,
      objects: staying(left.objects, objects),
      annotations: staying(left.annotations, comments),
      newLinks: staying(left.newLinks, links),
    },
    leavings: {
      texts: texts.flatMap(({ text }) => (isLeavingNote(text) ? [] : text)),
      tables,
      objects: [...taken, ...known(objects)],
      comments: known(comments),
      links: known(links),
      zones,
    },
  };
}

const holds = ({ area, isAlong }: DrawnTable, text: Rect) => !isAlong && isInRect(centerOf(text), area);

const isIn = (table: DrawnTable, { x, top, width, height }: LeavingParagraph) =>
  holds(table, [x, top, x + width, top + height]);

function belowHeading(table: DrawnTable, { leaving }: PageFlow, heading?: FirstHeading): DrawnTable {
  const first = leaving.find(({ block }) => heading?.texts.some(({ key }) => key === block.key));
  if (!heading || !first || !isIn(table, first)) return table;
  const [left, top, right, bottom] = table.area;
  const area: Rect = [left, top + heading.height, right, bottom];
  const shapes = table.shapes.flatMap(shape => {
    const rect = intersect(shape.rect, [-Infinity, area[1], Infinity, Infinity]);
    return rect ? { ...shape, rect } : [];
  });
  return { ...table, area, top: area[1], shapes };
}

/** The page with as much of its texts as stays, and the rest of them. */
function takeTexts(page: PageRef, flow: PageFlow, tables: readonly DrawnTable[], leaving: Leaving) {
  let written = page;
  const texts: SeenText[] = [];
  const notes: SeenNote[] = [];
  const placeOf = new Map(flow.places.map(({ block, from }) => [block.key, from]));
  for (const paragraph of flow.leaving) {
    const { block, x, width, top, height, staying } = paragraph;
    const { edit, lines, look, arrived } = textOf(paragraph, page, leaving);
    const [first] = lines.slice(staying);
    if (!first) continue;
    written = arrived
      ? withFirstLines(written, arrived, lines.slice(0, staying), leaving.geom)
      : withBeginning(written, block, edit, { end: first.start, hyphen: lines[staying - 1]?.hyphen });
    if (leaving.heading?.texts.some(({ key }) => key === block.key)) continue;
    if (paragraph.notes) {
      notes.push(...partsOfNotes(paragraph.notes, { look, lines, start: first.start }));
      continue;
    }
    const area: Rect = [x, staying ? first.top : top, x + width, top + height];
    const table = tables.find(table => holds(table, area));
    const own = lines.slice(staying).map(line => lineFrom(line, first.start));
    texts.push({ text: { ...look, lines: own, width, ...(table && { table }) }, area, from: placeOf.get(block.key) });
  }
  // A frame without text, such as that for a stamp, has its place among them.
  const frames = tables
    .filter(table => !texts.some(({ text }) => text.table === table))
    .map((table): SeenText => ({ text: { ...placeAsText(table.area), table }, area: table.area }));
  return { written, texts: [...withNotes(texts, notes), ...frames, ...notes] };
}

/** All of a paragraph as it stands on its page, and how it looks from the first line on that leaves. */
function textOf(paragraph: LeavingParagraph, page: PageRef, { geom, lookOf, linesOf }: Leaving) {
  const { block, staying } = paragraph;
  const edit = makeEdit(block, editOf(page, block), {});
  const lines = leavingLines(paragraph, edit, linesOf.get(block.key) ?? [], geom);
  const from = lines[staying]?.start ?? 0;
  const arrived = arrivedObjects(page, geom).find(({ id }) => id === block.key);
  const look = arrived ? partOf(arrivedText(arrived, geom), from) : lookOf(block, edit, from);
  return { edit, lines, look, arrived };
}

/** A text that has come from another page, without the lines that leave. */
function withFirstLines(page: PageRef, arrived: AddedText, lines: readonly LeavingLine[], geom: PageGeom): PageRef {
  const of = { ...arrivedText(arrived, geom), lines };
  const rest = lines.length ? continuedObject({ page: 0, down: 0, aside: 0, lines, of }, geom, arrived.id) : [];
  return { ...page, objects: page.objects.flatMap(object => (object.id === arrived.id ? rest : object)) };
}

/** A paragraph of the page with its text up to `end`, where a word may be parted. */
function withBeginning(
  page: PageRef,
  block: TextBlock,
  edit: TextEdit,
  { end, hyphen }: { end: number; hyphen: boolean | undefined },
): PageRef {
  const words = edit.text.slice(0, end).trimEnd();
  const goesOn = (words && !edit.text.slice(words.length, end).includes('\n')) || undefined;
  const kept = words + (hyphen ? '-' : '');
  const ranges = (edit.charStyles ?? []).filter(({ start }) => start < kept.length);
  const charStyles = unlessEmpty(ranges.map(range => ({ ...range, end: Math.min(range.end, kept.length) })));
  const style = kept ? edit.style : undefined;
  return setTextEdit([page], page.id, makeEdit(block, edit, { text: kept, style, charStyles, goesOn }))[0] ?? page;
}

/** Where things of a page lay before its text made room, by their ids. */
const placesOn = ({ objects, annotations, newLinks }: PageRef) =>
  new Map([
    ...objects.map(({ id, rect }) => [id, rect] as const),
    ...annotations.map(comment => ['quads' in comment ? '' : comment.id, annotationBounds(comment)] as const),
    ...newLinks.map(({ id, rect }) => [id, rect] as const),
  ]);

/** Whether something stood in the header, the footer or a margin: it stays, though text that leaves would stand on it. */
const isOfPage = ({ companions }: PageFlow, before: Rect | undefined) => !!before && !companions.alongText(before);

/** What goes along with leaving texts. What stands between these gets a place of its own among them. */
function lyingOn(texts: SeenText[], flow: PageFlow, shown: (rect: Rect) => Rect) {
  function putAmong<Item>(item: Item, area: Rect): Lying<Item> {
    const on = placeAsText(area);
    texts.push({ text: on, area });
    return { item, on, area };
  }
  /** `before` is where it stood. */
  function lying<Item>(item: Item, bounds: Rect, before?: Rect): Lying<Item> | undefined {
    const area = shown(bounds);
    const on = texts.find(text => isInRect(centerOf(area), text.area));
    const isAlone = before && flow.companions.alongText(before)?.leaves;
    if (isAlone && !(on && isWithin(area, inflate(on.area, LEAST_COVERED)))) return putAmong(item, area);
    return on && { item, on: on.text, area };
  }
  /** A link takes no room: beside a leaving text, it goes with that. */
  function linkOn(link: NewLink, before?: Rect): Lying<NewLink> | undefined {
    if (isOfPage(flow, before)) return undefined;
    const area = shown(link.rect);
    const apart = ({ area: [, top, , bottom] }: SeenText) =>
      Math.max(0, top - centerOf(area)[1], centerOf(area)[1] - bottom);
    const [nearest] = texts.toSorted((a, b) => apart(a) - apart(b));
    const isAlong = before && flow.companions.alongText(before)?.leaves;
    return lying(link, link.rect) ?? (isAlong && nearest ? { item: link, on: nearest.text, area } : undefined);
  }
  return { lying, linkOn, putAmong };
}

/** All parts of a table go together. */
function wholeBoxes(
  texts: SeenText[],
  objects: readonly AddedObject[],
  shown: (rect: Rect) => Rect,
  ids: Iterable<string>,
): (object: AddedObject) => Lying<AddedObject> | undefined {
  const boxes = [...new Set(ids)].flatMap(id => {
    const [first, ...others] = objects.filter(object => isPartOf({ id }, object)).map(({ rect }) => shown(rect));
    if (!first) return [];
    const area = others.reduce(unionOf, first);
    const on = placeAsText(area);
    texts.push({ text: on, area });
    return { id, on };
  });
  return item => {
    const box = boxes.find(box => isPartOf(box, item));
    return box && { item, on: box.on, area: shown(item.rect) };
  };
}

/** What keeps its place at the edges of the page: text that leaves would stand on it. */
const frameTexts = ({ blocks, heads, feet, leaving }: PageFlow): readonly Rect[] =>
  blocks.flatMap(({ key, bbox }) =>
    (heads.has(key) || feet.has(key)) && !leaving.some(({ block }) => block.key === key) ? [bbox] : [],
  );

const lieTogether = (a: Rect, b: Rect) => {
  const shared = intersect(a, b);
  return !!shared && Math.min(shared[2] - shared[0], shared[3] - shared[1]) > LEAST_COVERED;
};

interface MarkedPage {
  shown(rect: Rect): Rect;
  /** The page before its text has made room. Its zones come first, in the same order. */
  stood: PageRef;
  frame: readonly Rect[];
}

/** Marks follow the text that they lay on. Those in header and footer stay. */
const zonesOn = (page: PageRef, texts: readonly SeenText[], { shown, stood, frame }: MarkedPage) =>
  zonesOf(page).flatMap((zone, at) => {
    const before = stood.redactions[at];
    const isOnFrame = !!before && frame.some(text => shareInside(normalizeRect(...before), text) > 0.5);
    return texts.flatMap(({ text, area, from }): Lying<Zone>[] => {
      const isOther = before && (from ? !lieTogether(normalizeRect(...before), from) : isOnFrame);
      const covered = isOther ? undefined : intersect(shown(zone.rect), area);
      return covered && covered[3] - covered[1] > LEAST_COVERED ? [{ item: zone, on: text, area: covered }] : [];
    });
  });

function partsAbove(zone: Zone, [x1, top, x2, bottom]: Rect, leaving: readonly { area: Rect }[], geom: PageGeom) {
  const begins = Math.min(...leaving.flatMap(({ area }) => (intersect(area, [x1, top, x2, bottom]) ? area[1] : [])));
  return begins > top + 1 ? [{ ...zone, rect: toPageRect(geom, x1, top, x2 - x1, begins - top) }] : [];
}

/** A zone that also lies on lines that stay, or on header or footer, is still there over these. `page` has all of them. */
function withoutZones(
  written: PageRef,
  page: PageRef,
  zones: readonly Lying<Zone>[],
  { texts, shown, geom, stood, frame }: MarkedPage & { texts: readonly SeenText[]; geom: PageGeom },
): PageRef {
  const marked = new Set(zones.map(({ item }) => item.rect));
  const [left = written] = addZones(
    keepRedactions([written], (_, index) => !marked.has(page.redactions[index] as Rect)),
    page.id,
    zonesOf(page).flatMap((zone, at) => {
      if (!marked.has(zone.rect)) return [];
      const before = stood.redactions[at];
      const onFrame = before
        ? frame.flatMap((text): Zone[] => {
            const rect = intersect(normalizeRect(...before), text);
            return rect ? [{ ...zone, rect }] : [];
          })
        : [];
      return [...partsAbove(zone, shown(zone.rect), texts, geom), ...onFrame];
    }),
  );
  return left;
}

function placeAsText([left, top, right, bottom]: Rect): LeavingText {
  const width = right - left;
  const line: LeavingLine = { start: 0, end: 0, left, width, top, baseline: bottom, bottom };
  return { text: '', style: DEFAULT_TEXT_STYLE, spans: [], lines: [line], width };
}

const leavingPictures = ({ drawings }: PageFlow, pictures: LeavingPictures) =>
  drawings.flatMap(({ goesOn, images, by }) =>
    images.flatMap(({ key }) => {
      const picture = goesOn && pictures.get(key);
      return picture ? { key, by, picture } : [];
    }),
  );

/** Without the pictures, tables and rules that leave. */
const withoutDrawings = (page: PageRef, flow: PageFlow, pictures: LeavingPictures) =>
  withoutPictures(withoutTables(withoutRule(page, flow), flow), flow, pictures);

/** The rule over footnotes that have all gone, where it was added. */
const withoutRule = (page: PageRef, { goneRule }: PageFlow): PageRef =>
  goneRule ? { ...page, objects: page.objects.filter(({ id }) => id !== goneRule) } : page;

/** Pictures that are shown on a further page. */
function withoutPictures(page: PageRef, flow: PageFlow, pictures: LeavingPictures): PageRef {
  const keys = new Set(leavingPictures(flow, pictures).map(({ key }) => key));
  if (!keys.size) return page;
  const others = page.objectEdits.filter(({ id }) => !keys.has(id));
  return { ...page, objectEdits: [...others, ...Array.from(keys, key => ({ ...blankEdit(key), deleted: true }))] };
}

/** Of the width of a paragraph: a line that is shorter isn't full. */
const FULL_LINE = 0.9;

/**
 * The words of a last line that isn't full, and the leavings without them: where the paragraph runs on, they begin its part
 * on the next page. Nothing where something lies on that text, which would be parted from it.
 */
export function withoutLastWords(leavings: Leavings): { words: string; others: Leavings } | undefined {
  const text = leavings.texts.reduce<LeavingText | undefined>(
    (lowest, text) => ((text.lines.at(-1)?.top ?? 0) > (lowest?.lines.at(-1)?.top ?? -Infinity) ? text : lowest),
    undefined,
  );
  const last = text?.lines.at(-1);
  const { objects, comments, links, zones } = leavings;
  const isUnder = [...objects, ...comments, ...links, ...zones].some(({ on }) => on === text);
  if (!text || !last || text.table || isUnder) return undefined;
  const widest = Math.max(...text.lines.map(({ width }) => width), text.width);
  if (last.width > FULL_LINE * widest || last.hyphen || last.notes) return undefined;
  const shorter = { ...text, lines: text.lines.slice(0, -1) };
  const texts = leavings.texts.flatMap(other => (other !== text ? other : shorter.lines.length ? shorter : []));
  return { words: text.text.slice(last.start, last.end), others: { ...leavings, texts } };
}

/** Tables that are drawn on a further page, and a rule that stands over nothing. */
function withoutTables(page: PageRef, { drawings }: PageFlow): PageRef {
  const gone = drawings.flatMap(({ rect, leaves, endsRow, isOverNone }) =>
    (leaves && !endsRow) || isOverNone ? [rect] : [],
  );
  if (!gone.length) return page;
  const { movedRules = [], erasedZones = [], ...rest } = page;
  const left = movedRules.filter(({ zone }) => !gone.some(rect => String(rect) === String(zone)));
  return compact({ ...rest, movedRules: unlessEmpty(left), erasedZones: [...erasedZones, ...gone] });
}

/** A page with its part of what another one had no room for. `number` counts the pages from 0 that take it. */
export function withLeavings(
  page: PageRef,
  { tables, objects, comments, links, zones }: Leavings,
  texts: readonly ContinuedText[],
  { geom, number, name, foot }: { geom: PageGeom; number: number; name: string; foot?: PageFlow['foot'] },
): PageRef {
  const own = texts.filter(text => text.page === number);
  const shapes = tables.flatMap((table, of) =>
    tableParts(table, texts).flatMap(part =>
      part.page === number ? continuedShapes(table, part, geom, `${name}-t${of}`) : [],
    ),
  );
  const [note] = own.flatMap(({ of }) => (isLeavingNote(of) ? of : []));
  const numbers = (foot?.restarts ?? note?.area.restarts) ? numbersOf(own) : new Map<LeavingText, string>();
  const written = own.flatMap((text, at) => {
    const id = `${name}-${isLeavingNote(text.of) ? 'n' : ''}${at}`;
    return text.of.text ? { text, object: continuedObject(numberedAnew(text, numbers), geom, id) } : [];
  });
  const rule = foot?.hasRule ? [] : ruleOver(own, geom, `${name}-r0`);
  /** By how much something moves in page space that would be seen there on its old page. */
  function moveOf({ on, area }: Lying<unknown>, rect: Rect): Point | undefined {
    const parts = texts.filter(({ of }) => of === on);
    const middle = (area[1] + area[3]) / 2;
    const part = parts.find(({ lines }) => middle < (lines.at(-1)?.bottom ?? 0)) ?? parts.at(-1);
    if (part?.page !== number) return undefined;
    const [x, y] = toPageRect(geom, area[0] + part.aside, area[1] + part.down, area[2] - area[0], area[3] - area[1]);
    const [left, bottom] = normalizeRect(...rect);
    return [x - left, y - bottom];
  }
  const arriving = {
    objects: objects.flatMap(object => {
      const by = moveOf(object, object.item.rect);
      return by ? translateObject(object.item, ...by) : [];
    }),
    annotations: comments.flatMap(comment => {
      const by = moveOf(comment, annotationBounds(comment.item));
      return by ? withoutOrigin(translateAnnotation(comment.item, ...by)) : [];
    }),
    newLinks: links.flatMap(link => {
      const by = moveOf(link, link.item.rect);
      const { origin: _, ...item } = link.item;
      return by ? { ...item, rect: moveRect(item.rect, by) } : [];
    }),
  };
  const marked = written.flatMap(({ text, object }) => {
    const own = zones.filter(({ on }) => on === text.of);
    const parts = own.map(({ item, area }) => markedWords(text, object, area, geom)?.map(rect => ({ ...item, rect })));
    return parts.every(part => part !== undefined)
      ? parts.flat()
      : own.slice(0, 1).map(({ item }) => ({ ...item, rect: object.rect }));
  });
  // A table or a picture looks as it did.
  const exact = own.flatMap(({ of, down, aside }) =>
    zones.flatMap(({ item, on, area: [left, top, right, bottom] }) =>
      on === of && !of.text
        ? { ...item, rect: toPageRect(geom, left + aside, top + down, right - left, bottom - top) }
        : [],
    ),
  );
  const whole: PageRef = {
    ...page,
    objects: [...page.objects, ...shapes, ...rule, ...written.map(({ object }) => object), ...arriving.objects],
    annotations: [...page.annotations, ...arriving.annotations],
    newLinks: [...page.newLinks, ...arriving.newLinks],
  };
  return addZones([whole], page.id, [...marked, ...exact])[0] ?? whole;
}

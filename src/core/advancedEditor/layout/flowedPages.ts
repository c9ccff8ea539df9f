import { compact, unlessEmpty } from '../../../shared/compact';
import { layoutTextObject } from '../../addedObjects/textLayout';
import type { Annotation } from '../../comments/annotation';
import { withoutOrigin } from '../../comments/copyComment';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation, turnAnnotation } from '../../comments/shape/changeShape';
import { isShownByFile } from '../../comments/takenComment';
import type { Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import {
  centerOf,
  isInRect,
  normalizeRect,
  type Point,
  type Rect,
  type Size,
  transformRect,
} from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import { setTextEdit } from '../../opening/pageEdits';
import { blankEdit, isChanged as isEdited } from '../../pageObjects/objectEdit';
import { addZones, keepRedactions, type Zone, zonesOf } from '../../redaction/zones';
import { editOf, isNoop, makeEdit } from '../../text/edits/makeEdit';
import type { TextEdit } from '../../text/edits/textEdit';
import { flowingPart } from '../../text/hyphens/partedWords';
import type { TextBlock } from '../../text/lines/textBlocks';
import { FRAME_PADDING, type TextStyle } from '../../textStyle/textStyle';
import type { PageGeom } from './boxObjects';
import { carryAlong, type OnPage } from './carryAlong';
import { type ContinuedText, continuedObject, continueTexts, type LeavingText, type Margins } from './continuation';
import { continuedShapes, leavingTables, tableParts } from './continuedTables';
import type { LeavingParagraph, PageFlow } from './pageFlow';
import { extentsAt } from './pushes';

/** With its paragraphs where they make room for each other, and what lies on them. */
export function pushedPage(page: PageRef, flow: PageFlow, onPage: OnPage): PageRef {
  const { blocks, pushed, asides, places, leaving } = flow;
  const edits = new Map(page.textEdits.map(edit => [edit.id, edit]));
  let isChanged = false;
  for (const block of blocks) {
    const edit = edits.get(block.key);
    const push = pushed.get(block.key);
    const aside = asides.get(block.key);
    if (push === undefined || (push === (edit?.style?.pushed ?? 0) && !aside)) continue;
    const { pushed: _, ...others } = edit?.style ?? {};
    const style = push ? { ...others, pushed: push } : others;
    const next = makeEdit(block, edit, {
      style: Object.keys(style).length ? style : undefined,
      ...(aside && { offset: moveBy(edit?.offset ?? [0, 0], aside) }),
    });
    if (isNoop(next, block)) edits.delete(block.key);
    else edits.set(block.key, next);
    isChanged = true;
  }
  const result = withDrawings(isChanged ? { ...page, textEdits: [...edits.values()] } : page, flow);
  const stands = places.every(({ by }) => !by[0] && !by[1]) && !flow.drawings.length;
  const isStill = stands && !leaving.length && !onPage.bared?.size && !onPage.within?.size;
  return isStill ? result : carryAlong(result, flow, onPage);
}

function withDrawings(page: PageRef, { drawings }: PageFlow): PageRef {
  if (!drawings.length) return page;
  const moves = new Map(page.movedRules?.map(move => [String(move.zone), move]));
  const edits = new Map(page.objectEdits.map(edit => [edit.id, edit]));
  for (const { rect, images, by, parts } of drawings) {
    const before = moves.get(String(rect));
    const now = moveBy(before?.by ?? [0, 0], by);
    const grown = unlessEmpty(parts ?? before?.parts ?? []);
    if (Math.hypot(...now) < 0.01 && !grown) moves.delete(String(rect));
    else moves.set(String(rect), compact({ zone: rect, by: now, parts: grown }));
    for (const key of images) {
      const edit = edits.get(key) ?? blankEdit(key);
      edits.set(key, { ...edit, offset: moveBy(edit.offset, by) });
    }
  }
  const { movedRules: _, ...rest } = page;
  return compact({
    ...rest,
    objectEdits: [...edits.values()].filter(isEdited),
    movedRules: unlessEmpty([...moves.values()]),
  });
}

/** Tables that are drawn on a further page. */
function withoutTables(page: PageRef, { drawings }: PageFlow): PageRef {
  const gone = drawings.flatMap(({ rect, leaves }) => (leaves ? [rect] : []));
  if (!gone.length) return page;
  const { movedRules = [], erasedZones = [], ...rest } = page;
  const left = movedRules.filter(({ zone }) => !gone.some(rect => String(rect) === String(zone)));
  return compact({ ...rest, movedRules: unlessEmpty(left), erasedZones: [...erasedZones, ...gone] });
}

const moveBy = ([x, y]: Point, [dx, dy]: Point): Point => [x + dx, y + dy];

/** How a paragraph looks from one of its letters on, as an added text. */
export type LeavingLook = (
  block: TextBlock,
  edit: TextEdit,
  from: number,
) => Pick<LeavingText, 'text' | 'style' | 'spans'>;

export interface Continuing {
  geom: PageGeom;
  /** Of the page as it is shown. */
  size: Size;
  margins: Margins;
  lookOf: LeavingLook;
  /** An empty page of that size. */
  blank: PageRef;
  idOf(continuation: number): string;
}

interface Leaving extends LeavingText {
  /** What leaves, where the page would show it, from its top left corner. */
  area: Rect;
}

/** The page, and those after it that take what no longer fits on it. */
export function continuedPages(page: PageRef, flow: PageFlow, how: Continuing): PageRef[] {
  const { geom, size, margins, lookOf, blank, idOf } = how;
  let pages: Pages = [withoutTables(page, flow)];
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const tables = leavingTables(flow, toShown);
  const leaving = flow.leaving.flatMap((paragraph): Leaving[] => {
    const { block, x, width, top, height } = paragraph;
    const edit = makeEdit(block, editOf(page, block), {});
    const from = partingPlace(paragraph, edit);
    const kept = edit.text.slice(0, from).trimEnd();
    const ranges = (edit.charStyles ?? []).filter(({ start }) => start < kept.length);
    const charStyles = unlessEmpty(ranges.map(range => ({ ...range, end: Math.min(range.end, kept.length) })));
    const style = kept ? edit.style : undefined;
    pages = setTextEdit(pages, page.id, makeEdit(block, edit, { text: kept, style, charStyles }));
    const begins = top + (kept ? (paragraph.staying * height) / block.lines.length : 0);
    const area: Rect = [x, begins, x + width, top + height];
    const look = lookOf(block, edit, from);
    const table = tables.find(table => isInRect(centerOf(area), table.area));
    // A line that another page writes a little wider stays one.
    const staysLine = table && block.lines.length === 1 && edit.text === block.flowText;
    return [{ x, top: begins + lowered(block, look.style), width, area, ...look, ...(table && { table }), staysLine }];
  });

  const texts = continueTexts(leaving, size, margins);
  const textUnder = (shown: Rect) => leaving.find(({ area }) => isInRect(centerOf(shown), area));
  /** Where something on the page goes: to which of the next pages, and to which place there. */
  function placeOf(bounds: Rect) {
    const shown = transformRect(toShown, normalizeRect(...bounds));
    const text = textUnder(shown);
    const parts = texts.filter(({ of }) => of === text);
    const down = text ? shown[1] - text.area[1] : 0;
    const part = partAt(parts, down);
    if (!text || !part) return undefined;
    const top = part.top + down - part.before;
    const rect: Rect = [shown[0], size.height - top - (shown[3] - shown[1]), shown[2], size.height - top];
    return { rect, page: part.page };
  }

  const zones = new Map(
    zonesOf(page).flatMap(zone => {
      const text = textUnder(transformRect(toShown, zone.rect));
      return text ? [[text as LeavingText, zone] as const] : [];
    }),
  );
  const count = Math.max(-1, ...texts.map(text => text.page)) + 1;
  const next = Array.from({ length: count }, (_, number) => {
    const id = idOf(number);
    const shapes = tables.flatMap((table, of) =>
      tableParts(table, texts).flatMap(part =>
        part.page === number ? continuedShapes(table, part, size, `${id}-t${of}`) : [],
      ),
    );
    const written = texts.flatMap((text, at) =>
      text.page === number ? [continuedObject(text, size, `${id}-${at}`)] : [],
    );
    // Its letters stand closer there, or further apart: a mark on one word hides all of the text.
    const marked = texts.filter(text => text.page === number && zones.has(text.of));
    const rects = marked.map(text => ({ ...(zones.get(text.of) as Zone), rect: continuedObject(text, size, '').rect }));
    return addZones([{ ...blank, id, objects: [...shapes, ...written] }], id, rects)[0] as PageRef;
  });
  function part<Item>(items: readonly Item[], move: (item: Item) => { item: Item; page: number } | undefined) {
    const moves = items.map(item => ({ item, moved: move(item) }));
    return {
      staying: moves.every(({ moved }) => !moved) ? items : moves.flatMap(({ item, moved }) => (moved ? [] : item)),
      on: (number: number) => moves.flatMap(({ moved }) => (moved?.page === number ? moved.item : [])),
    };
  }
  const [left = page] = keepRedactions(
    pages,
    (_, index) => !textUnder(transformRect(toShown, page.redactions[index] as Rect)),
  );
  const comments = part(left.annotations, comment => {
    const place = isShownByFile(comment, left) ? undefined : placeOf(annotationBounds(comment));
    return place && { item: landed(comment, geom.rotation, place.rect), page: place.page };
  });
  const links = part(left.newLinks, ({ origin: _, ...link }) => {
    const place = placeOf(link.rect);
    return place && { item: { ...link, rect: place.rect }, page: place.page };
  });
  return [
    { ...left, annotations: comments.staying, newLinks: links.staying },
    ...next.map((one, number) => ({ ...one, annotations: comments.on(number), newLinks: links.on(number) })),
  ];
}

/** An added text has its baseline a little higher or lower in its line than a printed one. */
function lowered({ bbox, angle, lines: [first] }: TextBlock, style: TextStyle) {
  if (!first) return 0;
  const ascent = extentsAt(bbox, angle).perp[1] - extentsAt([...first.origin, ...first.origin], angle).perp[1];
  return ascent - ((layoutTextObject('', style).lines[0]?.baseline ?? 0) - FRAME_PADDING);
}

/** Where the lines end that stay. A word that goes on in the next line leaves with it. */
function partingPlace({ block, staying }: LeavingParagraph, edit: TextEdit) {
  const { flowText } = block;
  const isAsPrinted = edit.text === flowText && edit.width === undefined;
  if (!staying || !isAsPrinted) return 0;
  let end = 0;
  for (const { text } of block.lines.slice(0, staying)) {
    const shown = flowingPart(text.trimEnd(), flowText, end);
    if (!flowText.startsWith(shown, end)) return 0;
    end += shown.length + flowText.slice(end + shown.length).search(/\S|$/);
  }
  return flowText.slice(0, end).search(/\S*$/);
}

/** The part of a text that has what lies so far below its beginning. */
function partAt(parts: readonly ContinuedText[], down: number) {
  let before = 0;
  for (const part of parts) {
    if (down < before + part.height || part === parts.at(-1)) return { ...part, before };
    before += part.height;
  }
  return undefined;
}

/** It is seen as it was, on a page that isn't turned. */
function landed(comment: Annotation, rotation: number, [left, bottom]: Rect): Annotation {
  const turned = rotation ? turnAnnotation(comment, 360 - rotation) : comment;
  const [x, y] = annotationBounds(turned);
  return withoutOrigin(translateAnnotation(turned, left - x, bottom - y));
}

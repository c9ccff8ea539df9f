// Texts that have come from the page before are objects of their new page. They flow with its own text all the same.
import { type AddedObject, type AddedText, translateObject } from '../../addedObjects/addedObject';
import { layoutTextObject, wrapText } from '../../addedObjects/textLayout';
import { textWidth } from '../../addedObjects/textRuns';
import type { PageRef } from '../../document/pageRef';
import { boundsOf, type Point, type Rect, transformRect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import type { TextEdit } from '../../text/edits/textEdit';
import type { WrittenLine } from '../../text/edits/writtenLines';
import { endsInHalf, PartedWords } from '../../text/hyphens/partedWords';
import type { TextBlock } from '../../text/lines/textBlocks';
import { FRAME_PADDING, lineStartIn, type TextSpan, textLineHeight } from '../../textStyle/textStyle';
import { replaceSpans, type Spanned } from '../changes/replaceInTexts';
import { type PageGeom, toPageRect } from './boxObjects';
import { sharesColumn } from './columns';
import {
  continuedObject,
  isContinued,
  isContinuedNote,
  isContinuedRule,
  isContinuedShape,
  type LeavingLine,
  type LeavingText,
} from './continuation';
import type { PageFlow } from './pageFlow';
import { extentsAt, rectAt } from './pushes';
import { downAt, type EditedText, sameAngle } from './standing';
import { type ColumnText, textColumn } from './textColumn';

/** Of the size of a letter: how far letters reach above their line, and below it. */
const [ASCENT, DESCENT] = [0.9, 0.22];

/** Those of a page that are read as it is. */
export const arrivedObjects = ({ objects }: Pick<PageRef, 'objects'>, { rotation }: PageGeom): AddedText[] =>
  objects.filter((object): object is AddedText => isContinued(object) && object.rotation === rotation);

/** In points: so far the letters of two lines may reach into each other. */
const OVERLAP = 2;

/** Whether a page was added for such texts since its file was opened: what is printed on it is only its header and footer. */
export const isAddedFor = (arrived: readonly AddedText[], { sizes }: { sizes: readonly unknown[] }) =>
  arrived.length > 0 && sizes.length === 1;

/** With its lines where they stand on the page as it is seen, as if it had to leave that too. Its faces must be loaded. */
export function arrivedText({ text: drawn, style, spans = [], rect }: AddedText, { view, rotation }: PageGeom) {
  const [x, y, right] = transformRect(viewportTransform(view, 1, rotation), rect);
  const layout = layoutTextObject(drawn, style, spans);
  const isFlush = style.align !== 'center' && style.align !== 'right';
  /** The places of spaces that only indent a line: see `continuedObject`. */
  const indents: number[] = [];
  let from = 0;
  const lines = layout.lines.map(({ width, baseline, size, pieces: [first] }, at): LeavingLine => {
    const { length } = drawn.split('\n')[at] ?? '';
    const indent = isFlush && first?.text === '\u00a0' && length > 1 ? first.width : 0;
    const start = from - indents.length;
    if (indent) indents.push(from);
    from += length + 1;
    const down = y + baseline;
    return {
      ...{ start, end: start + length - (indent ? 1 : 0), width: width - indent },
      left: x + lineStartIn(right - x, width, style.align) + indent,
      ...{ top: down - ASCENT * size, baseline: down, bottom: down + DESCENT * size },
    };
  });
  const before = (position: number) => position - indents.filter(indent => indent < position).length;
  const own = spans.flatMap(({ start, end, style: { charSpacing: _, ...style } }): TextSpan[] =>
    Object.keys(style).length && before(end) > before(start) ? [{ start: before(start), end: before(end), style }] : [],
  );
  const text = indents.reduceRight((text, at) => text.slice(0, at) + text.slice(at + 1), drawn);
  return { text, style, spans: own, lines, width: Math.max(...lines.map(({ width }) => width)) } satisfies LeavingText;
}

/** As `writtenLines` gives those of a paragraph. */
export function arrivedLines({ lines }: LeavingText): WrittenLine[] {
  const left = Math.min(...lines.map(line => line.left));
  const top = lines[0]?.baseline ?? 0;
  return lines.map(line => ({
    ...{ start: line.start, left: line.left - left, width: line.width, down: line.baseline - top, hyphen: false },
  }));
}

/** As a paragraph of the page, which stands so much higher. */
export function arrivedBlock(object: AddedText, geom: PageGeom, lift: number): TextBlock {
  const { text, style, lines } = arrivedText(object, geom);
  const up = downAt(geom.rotation, -lift);
  const placeOf = (x: number, y: number): Point => {
    const [left, bottom] = toPageRect(geom, x, y, 0, 0);
    return [left + up[0], bottom + up[1]];
  };
  const [top, bottom] = [Math.min(...lines.map(line => line.top)), Math.max(...lines.map(line => line.bottom))];
  const [left, right] = [
    Math.min(...lines.map(line => line.left)),
    Math.max(...lines.map(line => line.left + line.width)),
  ];
  return {
    ...{ key: object.id, runs: [], text, flowText: text, spans: [], mixed: false },
    lines: lines.map(line => ({
      text: text.slice(line.start, line.end),
      origin: placeOf(line.left, line.baseline),
      width: line.width,
    })),
    bbox: boundsOf([placeOf(left, top), placeOf(right, bottom)]),
    ...{ fontSize: style.size, angle: geom.rotation, lineSpacing: style.size * textLineHeight(style) },
    align: style.align ?? 'left',
    ...{ fontName: style.family, family: 'times', bold: !!style.bold, italic: !!style.italic, color: style.color },
  };
}

/**
 * What stayed above them when they came, such as the heading of their table: `own` are the paragraphs of the page that flow,
 * `edits` how these stood since.
 */
export function stayedAbove(own: readonly TextBlock[], edits: readonly TextEdit[], { rotation }: PageGeom) {
  const pushed = new Set(edits.flatMap(({ id, style }) => (style?.pushed ? id : [])));
  const sorted = own
    .filter(({ flowText }) => flowText.trim())
    .map(({ key, bbox }) => ({ key, top: extentsAt(bbox, rotation).perp[1] }))
    .sort((a, b) => b.top - a.top);
  const first = sorted.findIndex(({ key }) => pushed.has(key));
  return sorted.slice(0, Math.max(0, first)).map(({ key }) => key);
}

export interface ArrivedTexts {
  /** Where they stood when the editor was opened, seen from the page's own text as its file has it. */
  blocks: readonly TextBlock[];
  now: EditedText;
  before: EditedText;
  /** So far they had pushed that text. */
  lift: number;
}

/** `own` are the paragraphs of the page that flow. */
export function arrivedTexts(
  page: PageRef,
  before: PageRef | undefined,
  own: readonly TextBlock[],
  geom: PageGeom,
): ArrivedTexts | undefined {
  const textsOf = (page: PageRef) => arrivedObjects(page, geom).filter(object => !isContinuedNote(object));
  const former = new Map(textsOf(before ?? page).map(object => [object.id, object]));
  const present = textsOf(page).filter(({ id }) => former.has(id));
  if (!present.length) return undefined;
  const edits = new Map(before?.textEdits.map(edit => [edit.id, edit]));
  const [highest] = own
    .filter(({ key, angle }) => sameAngle(angle, geom.rotation) && edits.get(key)?.text !== '')
    .map(({ key, bbox }) => ({ key, top: extentsAt(bbox, geom.rotation).perp[1] }))
    .sort((a, b) => b.top - a.top);
  const lift = edits.get(highest?.key ?? '')?.style?.pushed ?? 0;
  const blocks = present.map(object => ({
    ...arrivedBlock(former.get(object.id) as AddedText, geom, lift),
    flowText: arrivedText(object, geom).text,
  }));
  const pushed = blocks.map(
    ({ key: id, flowText: text }): TextEdit => ({
      ...{ id, runs: [], original: text, text, offset: [0, 0] },
      ...(lift && { style: { pushed: lift } }),
    }),
  );
  const boxes = present.flatMap(object =>
    object === former.get(object.id) ? [] : [[object.id, arrivedBlock(object, geom, lift).bbox] as [string, Rect]],
  );
  return { blocks, lift, now: { edits: pushed, boxes: new Map(boxes) }, before: { edits: pushed, boxes: new Map() } };
}

/** How far below the lines of an arrived text the next of these places begins. Nothing where none follows. */
export function gapBelow(object: AddedText, places: readonly Rect[], geom: PageGeom): number | undefined {
  const { rotation } = geom;
  const own = extentsAt(arrivedBlock(object, geom, 0).bbox, rotation);
  const [top] = extentsAt(object.rect, rotation).perp.toReversed() as [number];
  const end = top - object.text.split('\n').length * object.style.size * textLineHeight(object.style);
  const below = places
    .map(place => extentsAt(place, rotation))
    .filter(place => sharesColumn(place, own) && place.perp[1] < own.perp[0] + OVERLAP);
  return below.length ? end - Math.max(...below.map(({ perp }) => perp[1])) : undefined;
}

/** The rules and fills of a table that has come along: see `withLeavings`. */
const isRule = (object: AddedObject) => object.kind === 'shape' && isContinuedShape(object);

/** In points: what is thinner is a rule, and texts reach over it. */
const THICK = 3;

/** Tells which objects of a page go where its text goes, and puts them there. */
export function flowingObjects({ places }: Pick<PageFlow, 'places'>) {
  const byKey = new Map(places.map(place => [place.block.key, place]));
  const haveArrived = places.some(({ block }) => isContinued({ kind: 'text', id: block.key }));
  // Footnotes leave as such, not as what stands on the text.
  const isAtFoot = (object: AddedObject) => isContinuedNote(object) || isContinuedRule(object);
  const flows = (object: AddedObject) => byKey.has(object.id) || isAtFoot(object) || (haveArrived && isRule(object));
  function moved(object: AddedObject): AddedObject {
    const place = byKey.get(object.id);
    if (place) return place.by.some(Boolean) ? translateObject(object, ...place.by) : object;
    if (!flows(object) || isAtFoot(object)) return object;
    const { rotation } = object;
    const texts = places
      .map(({ from, by }) => ({
        top: extentsAt(from, rotation).perp[1],
        down: -extentsAt([...by, ...by], rotation).perp[0],
      }))
      .sort((a, b) => b.top - a.top);
    const downOf = (height: number) => (texts.find(({ top }) => top < height + THICK) ?? texts.at(-1))?.down ?? 0;
    const { along, perp } = extentsAt(object.rect, rotation);
    const [low, high] = perp;
    const [bottom, top] = high - low < THICK ? [downOf(low), downOf(low)] : [downOf(low), downOf(high)];
    return bottom || top ? { ...object, rect: rectAt({ along, perp: [low - bottom, high - top] }, rotation) } : object;
  }
  return { flows, moved };
}

/** How far the lines of an arrived text may reach, from the left of the page as it is seen. `blocks` are those of the page. */
export function reachOf(object: AddedText, page: PageRef, blocks: readonly TextBlock[], geom: PageGeom): number {
  const asColumn = ({ bbox, lines }: TextBlock): ColumnText => ({
    ...extentsAt(bbox, geom.rotation),
    lines: lines.length,
  });
  const arrived = arrivedObjects(page, geom).filter(other => other !== object);
  const others = [...blocks, ...arrived.map(other => arrivedBlock(other, geom, 0))].map(asColumn);
  const { along } = extentsAt(geom.view, geom.rotation);
  const own = asColumn(arrivedBlock(object, geom, 0));
  return Math.min(textColumn(own, others, along)[1], cellEnd(own, page.objects, geom)) - along[0];
}

/** In a table that has come along, as far before the rule at the right of a text as the text begins after the one at its left. */
function cellEnd({ along: [left, right], perp: [low, high] }: ColumnText, objects: PageRef['objects'], geom: PageGeom) {
  const rules = objects.filter(isRule).flatMap(({ rect }) => {
    const { along, perp } = extentsAt(rect, geom.rotation);
    return along[1] - along[0] < THICK && perp[0] < high && perp[1] > low ? [along] : [];
  });
  const end = Math.min(...rules.flatMap(([from]) => (from > right - 1 ? from : [])));
  const begin = Math.max(...rules.flatMap(([, to]) => (to < left + 1 ? to : [])));
  return begin > -Infinity ? end - Math.max(0, left - begin) : end;
}

/** Without the ends of its lines, unless more would have fitted there: up to `reach`, from the left of the page. */
function runningText({ text, style, spans, lines }: LeavingText, reach: number): Spanned<TextSpan['style']> {
  const parted = new PartedWords(() => lines.map(({ start, end }) => [text.slice(start, end)]));
  let running: Spanned<TextSpan['style']> = { text, spans };
  for (let at = lines.length - 1; at > 0; at--) {
    const [line, next] = [lines[at - 1], lines[at]] as [LeavingLine, LeavingLine];
    const [before, after] = [text.slice(line.start, line.end), text.slice(next.start, next.end)];
    const [word = ''] = /^\S+/.exec(after) ?? [];
    const room = reach - Math.min(line.left, next.left) - line.width;
    if (!word || textWidth(` ${word}`, style) < room) continue;
    const half = endsInHalf(before);
    running = replaceSpans(
      running,
      [[line.end - (half ? 1 : 0), next.start]],
      half ? parted.jointOf(before, after) : ' ',
    );
  }
  return running;
}

/**
 * An arrived text that `change` has changed, in new lines that reach no further than `reach`, from the left of the page. The
 * same object where nothing has changed. Its faces must be loaded.
 */
export function changeArrived(
  object: AddedText,
  reach: number,
  geom: PageGeom,
  change: (text: Spanned<TextSpan['style']>) => Spanned<TextSpan['style']>,
): AddedText {
  const of = arrivedText(object, geom);
  const running = runningText(of, reach);
  const { text, spans = [] } = change(running);
  const [first, second = first] = of.lines;
  if (text === running.text || !first || !second) return object;
  const { style } = of;
  const isHanging = second.left > first.left + 1;
  const room = reach - Math.max(first.left, second.left);
  const wrapped = wrapText(text, style, spans, room + 2 * FRAME_PADDING + 0.5);
  const spacing = style.size * textLineHeight(style);
  const ends = (at: number) => at < 0 || text[at] === '\n';
  let start = 0;
  const lines = wrapped.split('\n').map(({ length }, at): LeavingLine => {
    const [from, end] = [start, start + length];
    start += length + 1;
    const own = spans.map(span => ({ ...span, start: Math.max(0, span.start - from), end: span.end - from }));
    const widthOf = (to: number) =>
      layoutTextObject(
        text.slice(from, to),
        style,
        own.filter(({ end }) => end > 0),
      ).lines[0]?.width ?? 0;
    const left = ends(from - 1) ? first.left : second.left;
    const [mark = ''] = isHanging && ends(from - 1) ? (/^\S+\s+/.exec(text.slice(from, end)) ?? []) : [];
    const itemIndent = mark ? second.left - first.left : undefined;
    const natural = widthOf(end) + (itemIndent === undefined ? 0 : itemIndent - widthOf(from + mark.length));
    const isFull = style.align === 'justify' && end < text.length && !ends(end);
    const down = at * spacing;
    return {
      ...{ start: from, end, left, width: isFull ? Math.max(natural, reach - left) : natural, itemIndent },
      ...{ top: first.top + down, baseline: first.baseline + down, bottom: first.bottom + down },
    };
  });
  const width = Math.max(...lines.map(line => line.width));
  return continuedObject(
    { page: 0, down: 0, aside: 0, lines, of: { text, style, spans, lines, width } },
    geom,
    object.id,
  );
}

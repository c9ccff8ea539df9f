// What a page paints over other things: boxes, fills and pictures through which nothing is seen.
import { findInlineImageData } from '../content/inlineImage';
import { type ContentOp, isName } from '../content/operands';
import {
  isCutAway,
  isOpaqueImage,
  type Paint,
  type Painting,
  PLAIN_PAINT,
  paintInForm,
  paintingsOf,
  seenOfImage,
  seenOfPath,
} from '../content/paints';
import { parseContent } from '../content/parseContent';
import { PAINTING } from '../content/paths';
import { plainShapes } from '../content/plainShapes';
import { isWithin, touches } from '../geometry/boxes';
import { isInRect, moveAlong, type Point, type Rect } from '../geometry/geometry';
import { annotations } from '../pdf/annotations';
import { dictAt, nameAt, numberAt, numbersAt, objectAt } from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFPage, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1 } from '../pdf/strings';
import { boundsOfGlyphs } from '../text/boundsOfGlyphs';
import { formId } from '../text/glyphs/operations';
import type { ContentText, FragmentStyle, PageText, PlacedGlyph, TextFragment } from '../text/pageText';

export interface Cover {
  rect: Rect;
  isPath?: true;
  isPicture?: true;
  /** The ranks of what draws it: of the operation on the page, then of that in its form. */
  order: readonly number[];
}

/** In points: a line through a word doesn't hide it. */
export const THINNEST = 4;
/** A map or a plan has more, and no text that flows. */
export const MOST_COVERS = 5000;
/** How many forms lie in each other at most. */
const DEEPEST = 5;
/** The mode of unseen letters (ISO 32000-1, 9.3.6). Higher modes cut the letters out of what is painted next. */
export const INVISIBLE = 3;
/** Over the baseline, in shares of the font size: a letter is hidden if it is at both heights. */
const HEIGHTS = [0.1, 0.45];

/** The covers that are painted after this text, and near it. */
export function coversAfter(text: PageText, run: TextFragment, covers: readonly Cover[]): Cover[] {
  const box = boundsOfGlyphs(run.glyphs, run.style, 1, 0);
  const near = covers.filter(({ rect }) => touches(rect, box));
  if (!near.length) return near;
  const order = orderOf(text, run.stream, run.op);
  return near.filter(cover => isAfter(cover.order, order));
}

function orderOf(text: PageText, stream: string, op: number): number[] {
  const caller = text.streams.get(stream)?.caller;
  return caller ? [...orderOf(text, caller.id, caller.op), op] : [op];
}

export function isAfter(cover: readonly number[], text: readonly number[]) {
  const at = cover.findIndex((rank, at) => rank !== text[at]);
  return at >= 0 && (cover[at] as number) > (text[at] ?? Infinity);
}

export function isOver({ place, width }: PlacedGlyph, { u, n, fs }: FragmentStyle) {
  const points = HEIGHTS.map((height): Point => moveAlong(moveAlong(place, u, width / 2), n, height * fs));
  return ({ rect }: Cover) => points.every(point => isInRect(point, rect));
}

/** Letters are seen through the gaps of such a line. */
function hasWideGaps({ dashes, space }: Paint) {
  // Of an odd number, each is a gap in its turn.
  const gaps = dashes.filter((_, at) => at % 2 === 1 || dashes.length % 2 === 1);
  return Math.max(0, ...gaps) * Math.hypot(space[0], space[1]) >= THINNEST;
}

/** Bits of /F for comments that no reader shows: Hidden, NoView. */
const UNSHOWN = 2 | 32;

/** Rectangles among the comments lie over all that the page itself draws. */
export const filledComments = (page: PDFPage) =>
  annotations(page).flatMap(({ dict }): Cover[] => {
    const isFilled = nameAt(dict, 'Subtype') === 'Square' && !!numbersAt(dict, 'IC')?.length;
    const isOpaque = (numberAt(dict, 'CA') ?? 1) === 1 && !((numberAt(dict, 'F') ?? 0) & UNSHOWN);
    const rect = isFilled && isOpaque && rectOf(objectAt(dict, 'Rect'));
    return rect ? [{ rect, order: [Infinity] }] : [];
  });

const isThick = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) >= THINNEST;

/** It stops looking once there are more than `most`. */
export function coversOf({ streams }: PageText, most = MOST_COVERS): Cover[] {
  const covers: Cover[] = [];
  const page = streams.get('');
  if (page) walk(page, PLAIN_PAINT, []);
  return covers;

  function add(
    rect: Rect | null | undefined,
    order: readonly number[],
    kind: Pick<Cover, 'isPath' | 'isPicture'> = {},
  ) {
    if (rect && isThick(rect)) covers.push({ rect, order, ...kind });
  }

  function walk({ id, data, ops, resources }: FormContent, around: Paint, call: readonly number[]) {
    const paintings = [...paintingsOf(ops, resources, around)];
    for (const { rank, operation, paint, path } of paintings) {
      if (!path?.isPainted || path.clips || covers.length > most) continue;
      const painted = hasWideGaps(paint) ? { ...operation, op: PAINTING.get(operation.op)?.fill ?? 'n' } : operation;
      const shapes = plainShapes(ops.slice(path.from, rank), paint.space, painted, paint) ?? [];
      const seen = call.length ? undefined : seenOfPath(path);
      for (const { rect, opacity } of shapes)
        if (opacity === 1) add(rect, [...call, rank], seen && isWithin(seen, rect) ? { isPath: true } : {});
    }
    for (const { rank, operation, paint, drawn } of paintings) {
      const isVeiled = paint.isBlended || paint.isMasked || paint.isShaped || paint.fillOpacity < 1;
      if (isVeiled || covers.length > most) continue;
      const order = [...call, rank];
      const isOpaque = operation.op === 'BI' ? !isStencil(data, operation) : isOpaqueImage(drawn?.dict);
      if (isOpaque) add(seenOfImage(paint), order, { isPicture: true });
      else if (drawn && nameAt(drawn.dict, 'Subtype') === 'Form' && call.length < DEEPEST) {
        const inner = paintInForm(drawn.dict, paint);
        if (isCutAway(inner)) continue;
        const form = contentOfForm({ streams }, { id, resources }, { operation, rank, drawn });
        if (form) walk(form, inner, order);
      }
    }
  }
}

export type FormContent = Pick<ContentText, 'id' | 'data' | 'ops' | 'resources'>;

/** What a form draws that a page or another form paints. */
export function contentOfForm(
  { streams }: Pick<PageText, 'streams'>,
  { id, resources }: Pick<FormContent, 'id' | 'resources'>,
  { operation, rank, drawn }: Pick<Painting, 'operation' | 'rank'> & { drawn: PDFStream },
): FormContent | undefined {
  const name = operation.args.at(-1);
  // Forms that lie deep in others aren't read with the page.
  return (isName(name) && streams.get(formId({ id }, name.v, rank))) || readForm(drawn, resources);
}

/** Whether an image that stands in the content paints only some of its points. */
const isStencil = (data: Uint8Array, { start }: ContentOp) =>
  /\/(IM|ImageMask)\s+true/.test(latin1(data.subarray(start, findInlineImageData(data, start + 2))));

function readForm(form: PDFStream, around: PDFDict | undefined): FormContent | undefined {
  const data = readableBytes(form);
  const resources = dictAt(form.dict, 'Resources') ?? around;
  return data && { id: 'textless', data, ops: parseContent(data), ...(resources && { resources }) };
}

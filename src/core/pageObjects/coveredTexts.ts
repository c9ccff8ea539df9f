// Words that lie under a black box, or under any other fill or picture: nobody may see them because a text has moved.
import { drawnPaths } from '../content/drawnPaths';
import { type ContentOp, isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { CONSTRUCTING, PAINTING, PathBounds } from '../content/paths';
import { drawnBox, innerSpace, unitBox } from '../content/spaces';
import { IDENTITY, intersect, isInRect, moveAlong, type Point, type Rect } from '../document/geometry';
import { rectOf } from '../pages/pageBoxes';
import { annotations } from '../pdf/annotations';
import { dictAt, nameAt, numberAt, numbersAt, objectAt, streamAt } from '../pdf/objects';
import type { PDFDict, PDFPage, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streamBytes';
import { isWithin } from '../redaction/drawings/boxes';
import { isBlank } from '../text/cells';
import { formId } from '../text/operations';
import type { ContentText, FragmentStyle, PageText, PlacedGlyph, TextFragment } from '../text/pageText';
import { boundsOfPath } from './changeRules';
import { type Paint, PLAIN_PAINT, paintsOf } from './paints';
import { plainShapes } from './plainShapes';

export interface CoveredText {
  /** The key of a fragment with a word of which nothing is seen. */
  run: string;
  /** What lies over it, or over a part of it. */
  cover: Rect;
  /** The page draws that by itself, as one path: `changeRules` can move it. */
  isPath?: true;
}

interface Cover {
  rect: Rect;
  isPath?: true;
  isPicture?: true;
  /** The ranks of what draws it: of the operation on the page, then of that in its form. */
  order: readonly number[];
}

/** In points: a line through a word doesn't hide it. */
const THINNEST = 4;
/** A map or a plan has more, and no text that flows. */
const MOST = 5000;
/** Forms in forms. */
const DEEPEST = 5;
/** It neither fills nor strokes (ISO 32000-1, 9.3.6). Higher modes cut the letters out of what is painted next. */
const INVISIBLE = 3;
/** Bits of /F for comments that no reader shows: Hidden, NoView. */
const UNSHOWN = 2 | 32;
/** Of the font size, over the baseline: a letter is hidden if it is at both heights. */
const HEIGHTS = [0.1, 0.45];

export function coveredTexts(text: PageText): CoveredText[] {
  const covers = coversOf(text);
  if (covers.length > MOST) return [];
  return text.runs.flatMap(run => {
    const order = orderOf(text, run.stream, run.op);
    const later = covers.filter(cover => isAfter(cover.order, order));
    return later.length
      ? coversOn(run, later).map(({ rect, isPath }) => ({ run: run.key, cover: rect, ...(isPath && { isPath }) }))
      : [];
  });
}

/**
 * The letters over which a box was painted, black or white: whoever has hidden them that way doesn't expect them elsewhere.
 * Recognised text lies under the picture of its scan, or unseen over it, and is hidden by what lies on that.
 */
export function lettersUnderBoxes(text: PageText, page: PDFPage): ReadonlySet<PlacedGlyph> {
  const hidden = new Set<PlacedGlyph>();
  const drawn = [...text.streams.values()].some(mayHide) ? coversOf(text) : [];
  const covers = [...drawn, ...filledComments(page)];
  if (covers.length > MOST || covers.every(({ isPicture }) => isPicture)) return hidden;
  for (const { stream, op, glyphs, style } of text.allRuns) {
    if (style.tr > INVISIBLE) continue;
    const order = orderOf(text, stream, op);
    const later = covers.filter(cover => isAfter(cover.order, order));
    if (!later.length) continue;
    for (const glyph of glyphs) {
      const over = later.filter(isOver(glyph, style));
      const pictures = over.filter(({ isPicture }) => isPicture);
      const isOnTop = (cover: Cover) => !cover.isPicture && !pictures.some(other => isAfter(other.order, cover.order));
      if (over.some(isOnTop)) hidden.add(glyph);
    }
  }
  return hidden;
}

/** Rectangles lie over all that the page itself draws. */
const filledComments = (page: PDFPage) =>
  annotations(page).flatMap(({ dict }): Cover[] => {
    const isFilled = nameAt(dict, 'Subtype') === 'Square' && !!numbersAt(dict, 'IC')?.length;
    const isOpaque = (numberAt(dict, 'CA') ?? 1) === 1 && !((numberAt(dict, 'F') ?? 0) & UNSHOWN);
    const rect = isFilled && isOpaque && rectOf(objectAt(dict, 'Rect'));
    return rect ? [{ rect, order: [Infinity] }] : [];
  });

/** Over its texts, most content draws rules at most, and how each of them is painted takes long to find out. */
function mayHide({ ops, opText, resources }: ContentText): boolean {
  const [first = Infinity] = opText.keys();
  let path: PathBounds | undefined;
  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const [name] = args;
    if (op === 'w' && Number(name) >= THINNEST) return true;
    if (index < first) continue;
    if (CONSTRUCTING.has(op)) {
      path ??= new PathBounds();
      path.add(operation, IDENTITY);
    } else if (PAINTING.has(op)) {
      if (path && op !== 'n' && !isRule(path.rect)) return true;
      path = undefined;
    } else if (op === 'Do' && isName(name)) {
      const drawn = streamAt(dictAt(resources, 'XObject'), name.v);
      if (nameAt(drawn?.dict, 'Subtype') === 'Form') return true;
    }
  }
  return false;
}

/** Whatever its scale. */
const isRule = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) < 0.01 * Math.max(x2 - x1, y2 - y1);

const isThick = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) >= THINNEST;

function isOver({ place, width }: PlacedGlyph, { u, n, fs }: FragmentStyle) {
  const points = HEIGHTS.map((height): Point => moveAlong(moveAlong(place, u, width / 2), n, height * fs));
  return ({ rect }: Cover) => points.every(point => isInRect(point, rect));
}

function coversOn({ glyphs, style }: TextFragment, covers: readonly Cover[]): Cover[] {
  if (style.tr >= INVISIBLE) return [];
  const hiding = new Set<Cover>();
  let word: (Cover | undefined)[] = [];
  function endWord() {
    if (word.every(Boolean)) for (const cover of word) hiding.add(cover as Cover);
    word = [];
  }
  for (const glyph of glyphs) {
    if (glyph.text && isBlank(glyph.text)) endWord();
    else word.push(covers.find(isOver(glyph, style)));
  }
  endWord();
  return [...hiding];
}

function orderOf(text: PageText, stream: string, op: number): number[] {
  const caller = text.streams.get(stream)?.caller;
  return caller ? [...orderOf(text, caller.id, caller.op), op] : [op];
}

function isAfter(cover: readonly number[], text: readonly number[]) {
  const at = cover.findIndex((rank, at) => rank !== text[at]);
  return at >= 0 && (cover[at] as number) > (text[at] ?? Infinity);
}

function coversOf({ streams }: PageText): Cover[] {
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

  function walk({ id, ops, resources }: Drawn, around: Paint, call: readonly number[]) {
    const paints = paintsOf(ops, resources, around);
    for (const { from, to, paints: isSeen, clips } of drawnPaths(ops)) {
      const paint = paints.get(to);
      if (!isSeen || clips || !paint || covers.length > MOST) continue;
      const shapes = plainShapes(ops.slice(from, to), paint.space, ops[to] as ContentOp, paint) ?? [];
      const bounds = boundsOfPath(ops.slice(from, to), paint.space);
      for (const { rect, opacity } of shapes)
        if (opacity === 1) add(rect, [...call, to], !call.length && isWithin(bounds, rect) ? { isPath: true } : {});
    }
    for (const [index, paint] of paints) {
      const { op, args } = ops[index] as ContentOp;
      const [name] = args;
      const { clip, space } = paint;
      if (paint.isMixed || paint.fillOpacity < 1 || clip === null || covers.length > MOST) continue;
      const seen = (box: Rect) => (clip ? intersect(box, clip) : box);
      if (op === 'BI') add(seen(unitBox(space)), [...call, index], { isPicture: true });
      const drawn = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
      if (!drawn || !isName(name)) continue;
      if (nameAt(drawn.dict, 'Subtype') !== 'Form') {
        if (isOpaqueImage(drawn.dict)) add(seen(unitBox(space)), [...call, index], { isPicture: true });
      } else if (call.length < DEEPEST) {
        const inner = innerSpace(drawn.dict, space);
        const box = drawnBox(drawn.dict, inner);
        const shown = box && seen(box);
        // Those without text aren't read with the page.
        const form = streams.get(formId({ id }, name.v, index)) ?? readForm(drawn, resources);
        if (shown && form) walk(form, { ...paint, space: inner, clip: shown }, [...call, index]);
      }
    }
  }
}

type Drawn = Pick<ContentText, 'id' | 'ops' | 'resources'>;

function readForm(form: PDFStream, around: PDFDict | undefined): Drawn | undefined {
  const data = readableBytes(form);
  const resources = dictAt(form.dict, 'Resources') ?? around;
  return data && { id: 'textless', ops: parseContent(data), ...(resources && { resources }) };
}

/** What shines through, such as a stamp or a signature, hides nothing. */
const isOpaqueImage = (image: PDFDict) =>
  !['SMask', 'Mask'].some(key => objectAt(image, key)) && String(objectAt(image, 'ImageMask')) !== 'true';

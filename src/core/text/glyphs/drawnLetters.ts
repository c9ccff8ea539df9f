// The letters of a Type 3 font are drawings in the file: of a letter, a scanned word or a whole signature.
import { type ContentOp, isNumber } from '../../content/operands';
import {
  lineWidthOf,
  type Painting,
  PLAIN_PAINT,
  paintInForm,
  paintingsOf,
  paintsImage,
  seenOfImage,
  seenOfPath,
} from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { PAINTING } from '../../content/paths';
import { matrixOf } from '../../content/spaces';
import {
  boundsUnder,
  inflate,
  type Matrix,
  multiplyMatrices,
  normalizeRect,
  type Rect,
  shareInside,
  unionOf,
} from '../../geometry/geometry';
import { dictAt, nameAt, numbersAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { simpleFontGlyphNames } from '../../pdfFonts/encodings';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { fontDictOf } from '../../pdfFonts/readFont';
import type { FragmentStyle, PlacedGlyph } from '../pageText';
import { showsText } from './holdsText';
import { boundsOfInk, inkOfGlyph } from './inkOfGlyph';

/** Around what a drawing shows; undefined when that is nothing, and "unknown" when nobody can tell. */
export type DrawnBox = Rect | undefined | 'unknown';

/** In points: what lies in a smaller square is read, and redacted, like any letter. */
const LARGEST_LETTER = 24;
/** Of a drawing, in the box of its text. */
const TOLD_SHARE = 0.5;

/** In points: readers show a line of no width too. */
const THINNEST = 0.1;

/** Forms in forms. */
const MAX_DEPTH = 4;

const fonts = new WeakMap<FontInfo, (code: number) => DrawnBox>();

/** Where the drawing of a letter shows on the page. Nothing for a letter of any other kind of font. */
export function drawnLetter({ code, origin }: PlacedGlyph, { font, size, tz, ts, linear }: FragmentStyle): DrawnBox {
  if (!font.type3) return undefined;
  const boxOf = fonts.get(font) ?? boxesIn(fontDictOf(font));
  fonts.set(font, boxOf);
  const box = boxOf(code);
  if (!box || box === 'unknown') return box;
  const inText: Matrix = [(size * tz) / 100, 0, 0, size, 0, ts];
  return boundsUnder(multiplyMatrices(inText, [...linear, ...origin]), box);
}

/** Around the drawing of a letter, whatever it is like. Nothing where there is none, or nobody can tell. */
export function drawingOfLetter(glyph: PlacedGlyph, style: FragmentStyle): Rect | undefined {
  const box = drawnLetter(glyph, style);
  return box && box !== 'unknown' ? inflate(box, THINNEST / 2) : undefined;
}

/**
 * The same only for a drawing that isn't like a letter of text: it is larger than one, or lies elsewhere than its text tells.
 * Nothing for all that `inkOfGlyph` knows well enough.
 */
export function pictureLetter(glyph: PlacedGlyph, style: FragmentStyle): Rect | undefined {
  const drawn = drawingOfLetter(glyph, style);
  if (!drawn) return undefined;
  const ink = boundsOfInk(inkOfGlyph(glyph, style));
  const [left, bottom, right, top] = unionOf(drawn, ink);
  const isSmall = right - left <= LARGEST_LETTER && top - bottom <= LARGEST_LETTER;
  return isSmall && shareInside(drawn, ink) >= TOLD_SHARE ? undefined : drawn;
}

/** Around what is seen of a letter. */
export const boundsOfLetter = (glyph: PlacedGlyph, style: FragmentStyle): Rect =>
  pictureLetter(glyph, style) ?? boundsOfInk(inkOfGlyph(glyph, style));

/** In text space, at size 1. */
function boxesIn(font: PDFDict | undefined) {
  const names = font ? simpleFontGlyphNames(font) : [];
  const space = matrixOf(numbersAt(font, 'FontMatrix') ?? []) ?? [0.001, 0, 0, 0.001, 0, 0];
  const boxes = new Map<number, DrawnBox>();
  return (code: number) => {
    if (!boxes.has(code)) boxes.set(code, boxOfDrawing(font, names[code] ?? '', space));
    return boxes.get(code);
  };
}

function boxOfDrawing(font: PDFDict | undefined, name: string, space: Matrix): DrawnBox {
  const drawing = streamAt(dictAt(font, 'CharProcs'), name);
  if (!drawing) return undefined;
  const data = readableBytes(drawing);
  if (!data) return 'unknown';
  const ops = parseContent(data);
  const painted = paintedBox(ops, dictAt(font, 'Resources'), { ...PLAIN_PAINT, space });
  return painted === 'unknown' ? (toldBox(ops, space) ?? painted) : painted;
}

/** What `d1` says of the whole drawing. */
function toldBox(ops: readonly ContentOp[], space: Matrix): Rect | undefined {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] =
    ops
      .find(({ op }) => op === 'd1')
      ?.args.filter(isNumber)
      .slice(-4) ?? [];
  return x1 !== x2 && y1 !== y2 ? boundsUnder(space, normalizeRect(x1, y1, x2, y2)) : undefined;
}

function paintedBox(
  ops: readonly ContentOp[],
  resources: PDFDict | undefined,
  around = PLAIN_PAINT,
  depth = 0,
): DrawnBox {
  if (ops.some(showsText)) return 'unknown';
  let all: Rect | undefined;
  for (const painting of paintingsOf(ops, resources, around)) {
    const box = boxOfPainting(painting, resources, depth);
    if (box === 'unknown') return box;
    if (box) all = all ? unionOf(all, box) : box;
  }
  return all?.every(Number.isFinite) === false ? 'unknown' : all;
}

function boxOfPainting(
  { operation, paint, path, drawn }: Painting,
  resources: PDFDict | undefined,
  depth: number,
): DrawnBox {
  if (path) {
    const width = PAINTING.get(operation.op)?.strokes ? lineWidthOf(paint) : 0;
    const hasPoints = path.box[0] <= path.box[2];
    return path.isPainted && hasPoints ? seenOfPath({ box: inflate(path.box, width / 2), paint }) : undefined;
  }
  if (paintsImage(operation, resources)) return seenOfImage(paint);
  if (operation.op === 'sh') return paint.clip ?? 'unknown';
  // Old files leave it to the page to say what is drawn here.
  if (!drawn || depth === MAX_DEPTH) return 'unknown';
  if (nameAt(drawn.dict, 'Subtype') !== 'Form') return undefined;
  const data = readableBytes(drawn);
  const inner = dictAt(drawn.dict, 'Resources') ?? resources;
  const inForm = paintInForm(drawn.dict, paint);
  const box = data ? paintedBox(parseContent(data), inner, inForm, depth + 1) : 'unknown';
  return box === 'unknown' ? (inForm.clip ?? box) : box;
}

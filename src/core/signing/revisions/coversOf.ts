import { clamp } from '../../../shared/clamp';
import { type PlacedLook, placedLook } from '../../content/annotationDrawings';
import { fillOf } from '../../content/fill';
import { type ContentOp, isNumber } from '../../content/operands';
import { lineWidthOf, type Paint, PLAIN_PAINT, paintInForm, paintingsOf } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { PAINTING } from '../../content/paths';
import {
  applyLinear,
  applyMatrix,
  invertMatrix,
  type Matrix,
  moveAlong,
  type Point,
  rectCorners,
} from '../../geometry/geometry';
import { asList, asName, asStream, dictAt, flagAt, nameAt, numberAt, numbersAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFStream } from '../../pdf/pdflib';
import { imageData } from '../../pdf/streams/imageData';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { plainSamples } from '../../redaction/drawings/unpackImage';
import { asPage } from '../../text/asPage';
import { isVisible } from '../../text/fragmentStyle';
import { inkOfGlyph } from '../../text/glyphs/inkOfGlyph';
import { salvagePageText } from '../../text/readPageText';
import { shownItems } from '../../text/shownItems';
import { seenRect } from './hidesInk';
import { type Cover, outlinesOfLines, THICK, Veil } from './veil';

const DEEPEST = 5;
/** Far more than a comment or a field has. Whoever draws more may hide anything among it. */
const MOST_COVERS = 20_000;
/** Annotations that readers show as a small sign, which people put anywhere. */
const SIGNS = new Set(['Text', 'FileAttachment', 'Sound']);
/** Points: no sign is larger. */
const LARGEST_SIGN = 40;
/** Of 1: as bright as paper. */
const PAPER = 0.9;
/** Letters that are nothing but a filled box. */
const BLOCKS = /[\u2580-\u2593\u25a0\u25ac\u25ae\u25fc]/;

/** What an annotation draws over its page, the lowest first, in the space of that page. */
export function coversOf(page: PDFPage, annotation: PDFDict): Cover[] {
  const rect = seenRect(annotation);
  const subtype = nameAt(annotation, 'Subtype') ?? '';
  if (!rect || subtype === 'Popup') return [];
  const whole: Cover = { outlines: [rectCorners(rect)], hides: 1, isLikePaper: true };
  const look = placedLook(page, annotation);
  if (!look)
    return isFilledByReaders(annotation, subtype) ? [{ ...whole, hides: numberAt(annotation, 'CA') ?? 1 }] : [];
  const covers = drawnCovers(page, look);
  if (!covers) return [whole];
  if (!SIGNS.has(subtype) || Math.max(rect[2] - rect[0], rect[3] - rect[1]) > LARGEST_SIGN) return covers;
  const veil = new Veil(rect);
  for (const cover of covers) veil.put(cover);
  return veil.isMostlyPaper ? covers : [];
}

/** Without a drawing of its own, readers fill it by these colours, and draw its lines (ISO 32000-1, 12.5.6). */
function isFilledByReaders(annotation: PDFDict, subtype: string): boolean {
  const fill =
    subtype === 'Widget'
      ? numbersAt(dictAt(annotation, 'MK'), 'BG')
      : numbersAt(annotation, subtype === 'FreeText' ? 'C' : 'IC');
  const width = numberAt(dictAt(annotation, 'BS'), 'W') ?? numbersAt(annotation, 'Border')?.[2] ?? 1;
  return !!fill?.length || width >= THICK;
}

/** Undefined for more than can be looked at. */
function drawnCovers(page: PDFPage, look: PlacedLook): Cover[] | undefined {
  const form = asStream(page.doc.context.lookup(look.form));
  if (!form) return [];
  const around: Paint = { ...PLAIN_PAINT, space: look.matrix };
  const letters = lettersOf(page, form, paintInForm(form.dict, around).space);
  const covers: Cover[] = [];
  let steps = 0;
  // Markers shine through in most readers, whatever their drawing says. But they only mark.
  const isMarker = look.multiplies && !letters.isAny;
  function walk(drawn: PDFStream, outer: Paint, depth: number) {
    const data = readableBytes(drawn);
    const resources = dictAt(drawn.dict, 'Resources');
    const ops: readonly ContentOp[] = data ? parseContent(data) : [];
    for (const { rank, operation, paint, path, drawn: inner } of paintingsOf(
      ops,
      resources,
      paintInForm(drawn.dict, outer),
    )) {
      if (++steps > MOST_COVERS) return;
      const { clip, space, fillOpacity, strokeOpacity } = paint;
      const mode = modeOf(paint);
      const painted = (setting: Paint['fill'], opacity: number): Pick<Cover, 'clip' | 'hides' | 'isLikePaper'> => {
        const { rgb } = fillOf(setting, false);
        const isLikePaper = rgb.every(tone => tone >= PAPER);
        return { clip, hides: opacity * shareHidden(isMarker && !isLikePaper ? 'Multiply' : mode, rgb), isLikePaper };
      };
      if (path) {
        const { fill, strokes, closes } = PAINTING.get(operation.op) ?? {};
        const outlines = fill || strokes ? linesOf(ops.slice(path.from, rank), space, closes) : [];
        if (fill) covers.push({ outlines, isEvenOdd: fill === 'f*', ...painted(paint.fill, fillOpacity) });
        if (strokes) {
          const width = lineWidthOf(paint);
          const isLine = width < THICK;
          covers.push({ outlines: outlinesOfLines(outlines, width), isLine, ...painted(paint.stroke, strokeOpacity) });
        }
      } else if (inner && nameAt(inner.dict, 'Subtype') === 'Form') {
        if (depth < DEEPEST) walk(inner, paint, depth + 1);
      } else if (operation.op === 'sh') {
        if (clip) covers.push({ outlines: [rectCorners(clip)], hides: fillOpacity });
      } else if (operation.op === 'BI' || inner) {
        const outlines = [rectCorners([0, 0, 1, 1]).map(corner => applyMatrix(space, corner))];
        const isStencil = flagAt(inner?.dict, 'ImageMask') === true;
        const { hides, ...others } = isStencil
          ? painted(paint.fill, fillOpacity)
          : { clip, hides: TRANSPARENT.has(mode) || DARKENING.has(mode) ? 0 : fillOpacity };
        const opacityAt = inner && opacityOf(inner);
        const back = opacityAt && invertMatrix(space);
        covers.push({
          outlines,
          ...others,
          hides: back ? point => (hides as number) * opacityAt(applyMatrix(back, point)) : hides,
        });
      }
    }
  }
  walk(form, around, 0);
  return steps > MOST_COVERS ? undefined : [...covers, ...letters.covers];
}

/** By the names of how colours mix with those under them (ISO 32000-1, 11.3.5): what was there stays as bright or dark. */
const TRANSPARENT = new Set(['Overlay', 'SoftLight', 'Difference', 'Exclusion', 'Hue', 'Saturation', 'Color']);
const DARKENING = new Set(['Multiply', 'Darken', 'ColorBurn']);
const BRIGHTENING = new Set(['Screen', 'Lighten', 'ColorDodge']);

function modeOf({ blending, group, isBlended }: Paint): string {
  const own = blending.BM && asName(asList(blending.BM)?.[0] ?? blending.BM);
  return isBlended ? (own && own !== 'Normal' ? own : group ? modeOf(group) : 'Normal') : 'Normal';
}

/** How little can be told of black letters on white paper once a colour lies over them. */
function shareHidden(mode: string, rgb: readonly number[]): number {
  if (TRANSPARENT.has(mode)) return 0;
  if (DARKENING.has(mode)) return 1 - Math.max(...rgb);
  return BRIGHTENING.has(mode) ? Math.min(...rgb) : 1;
}

/** Letters that nobody can tell from paper, and those that are boxes, cover what lies under them. */
function lettersOf(page: PDFPage, form: PDFStream, space: Matrix) {
  const covers: Cover[] = [];
  let isAny = false;
  for (const [{ glyph }, style] of shownItems(salvagePageText(asPage(page, form)))) {
    isAny = true;
    const isLikePaper = style.fill.rgb.every(tone => tone >= PAPER);
    if (!isVisible(style) || !(isLikePaper || BLOCKS.test(glyph.text)) || covers.length > MOST_COVERS) continue;
    const { corner, along, up } = inkOfGlyph(glyph, style);
    const start = applyMatrix(space, corner);
    const [right, above] = [applyLinear(space, along), applyLinear(space, up)];
    const end = moveAlong(start, right, 1);
    covers.push({
      outlines: [[start, end, moveAlong(end, above, 1), moveAlong(start, above, 1)]],
      hides: 1,
      isLikePaper,
    });
  }
  return { covers, isAny };
}

/** Of a curve. */
const STEPS = 8;

/** The points of each part of a path, with those on its curves. */
function linesOf(path: readonly ContentOp[], space: Matrix, closes = false): Point[][] {
  const lines: Point[][] = [];
  const add = (...points: Point[]) => lines.at(-1)?.push(...points.map(point => applyMatrix(space, point)));
  let at: Point = [0, 0];
  let start = at;
  for (const { op, args } of path) {
    const numbers = args.filter(isNumber);
    const [x = 0, y = 0, width = 0, height = 0] = numbers;
    const last = numbers.slice(-2) as unknown as Point;
    if (op === 're') {
      const corners = rectCorners([x, y, x + width, y + height]);
      lines.push([]);
      add(...corners, corners[0] as Point);
      at = start = [x, y];
    } else if (op === 'm') {
      lines.push([]);
      at = start = last;
      add(at);
    } else if (op === 'h') {
      add(start);
      at = start;
    } else if (op === 'l') {
      add(last);
      at = last;
    } else if (op === 'c' || op === 'v' || op === 'y') {
      const pairs = [0, 2, 4]
        .slice(0, numbers.length / 2)
        .map((index): Point => [numbers[index] ?? 0, numbers[index + 1] ?? 0]);
      const [first, second, end] = (op === 'v' ? [at, ...pairs] : op === 'y' ? [...pairs, last] : pairs) as Point[];
      if (!first || !second || !end) continue;
      for (let step = 1; step <= STEPS; step++) {
        const [t, u] = [step / STEPS, 1 - step / STEPS];
        const mixed = (axis: 0 | 1) =>
          u ** 3 * at[axis] + 3 * u * u * t * first[axis] + 3 * u * t * t * second[axis] + t ** 3 * end[axis];
        add([mixed(0), mixed(1)]);
      }
      at = end;
    }
  }
  if (closes) add(start);
  return lines.filter(points => points.length > 1);
}

/** How much an image hides at each point of the unit square. Undefined for one that hides all. */
function opacityOf(image: PDFStream): ((point: Point) => number) | undefined {
  const isStencil = flagAt(image.dict, 'ImageMask') === true;
  const soft = streamAt(image.dict, 'SMask');
  const mask = soft ?? (isStencil ? image : streamAt(image.dict, 'Mask'));
  const key = mask ? undefined : numbersAt(image.dict, 'Mask');
  const samples = samplesOf(mask ?? image);
  if (!samples || !(mask || key)) return undefined;
  if (key)
    return point =>
      samples(point).every((value, index) => value >= (key[2 * index] ?? 0) && value <= (key[2 * index + 1] ?? 0))
        ? 0
        : 1;
  const isTurned = (numbersAt(mask?.dict, 'Decode')?.[0] ?? 0) > 0;
  const most = 2 ** Math.min(8, soft ? (numberAt(soft.dict, 'BitsPerComponent') ?? 8) : 1) - 1;
  return point => {
    const share = (samples(point)[0] ?? 0) / most;
    return !soft === isTurned ? share : 1 - share;
  };
}

/** What an image has at a point: a sample of each colour. Undefined where only the rendering engine can unpack it. */
function samplesOf(image: PDFStream): ((point: Point) => number[]) | undefined {
  try {
    const packed = imageData(image);
    if (packed.filter) return undefined;
    const { width, height, data, bits, colors } = plainSamples(image, packed.data);
    const rowBits = 8 * Math.ceil((width * bits * colors) / 8);
    const rankOf = (share: number, count: number) => clamp(Math.floor(share * count), 0, count - 1);
    return ([x, y]) => {
      const first = rankOf(1 - y, height) * rowBits + rankOf(x, width) * bits * colors;
      return Array.from({ length: colors }, (_, color) => {
        const bit = first + color * bits;
        const byte = data[bit >> 3] ?? 0;
        return bits < 8 ? (byte >> (8 - bits - (bit & 7))) & (2 ** bits - 1) : byte;
      });
    };
  } catch {
    return undefined;
  }
}

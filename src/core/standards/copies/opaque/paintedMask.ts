import { type ContentOp, isName, isNumber } from '../../../content/operands';
import { PLAIN_PAINT, paintInForm, paintingsOf, seenOfPath } from '../../../content/paints';
import { parseContent } from '../../../content/parseContent';
import { PAINTING } from '../../../content/paths';
import { formatExact } from '../../../content/writeContent';
import { applyMatrix, type Matrix } from '../../../geometry/geometry';
import { type Change, withChanges } from '../../../grayscale/grayContent';
import { grayOf } from '../../../grayscale/light';
import { kindByCount, kindOf } from '../../../grayscale/spaces';
import {
  asDict,
  asName,
  deleteEntries,
  dictAt,
  entriesOf,
  entryAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
  oneOrManyAt,
  setEntries,
  setEntry,
  streamAt,
} from '../../../pdf/objects';
import { PDFHexString, type PDFObject, PDFRawStream, type PDFRef, type PDFStream } from '../../../pdf/pdflib';
import { contentStream } from '../../../pdf/streams/deflate';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { latin1, toHex } from '../../../pdf/strings';
import { lightOf } from './tone';
import type { SoftMask } from './veil';

/** The colour that is painted through a mask, by its strength: 0 where nothing is seen of it, up to 1. */
export interface MaskedColor {
  space: PDFObject;
  /** As the form's resources name the space. */
  spaceName: string;
  valuesAt(strength: number): readonly number[];
  /** The operators that choose it to fill. */
  writtenAt(strength: number): string;
}

const MAX_DEPTH = 5;
const LONGEST = 1 << 18;
/** What is darker hides nothing of the ground. */
const FAINTEST = 0.04;

/** Whether a mask has only letters and lines, and no picture in which something fades. */
export const isShape = ({ dict }: SoftMask) =>
  ['XObject', 'Shading', 'Pattern'].every(kind => !dictAt(dictAt(streamAt(dict, 'G')?.dict, 'Resources'), kind));

/** The opacity of a mask: some writers make what is evenly transparent with a mask that is so itself. */
export const opacityOf = ({ dict }: SoftMask) =>
  entriesOf(dictAt(dictAt(streamAt(dict, 'G')?.dict, 'Resources'), 'ExtGState')).reduce(
    (least, [, state]) => Math.min(least, numberAt(asDict(state), 'ca') ?? 1),
    1,
  );

/** All that a mask shows as one path, in its own space. Nothing when it also has letters of a font. */
export function shapePath({ dict }: SoftMask): string | undefined {
  const form = streamAt(dict, 'G');
  const data = readableBytes(form, LONGEST);
  if (!form || !data) return undefined;
  const ops = parseContent(data);
  if (ops.some(({ op }) => op === 'BT')) return undefined;
  const resources = dictAt(form.dict, 'Resources');
  const shown = Array.from(paintingsOf(ops, resources, paintInForm(form.dict, PLAIN_PAINT)), painting => {
    const { rank, operation, paint, path } = painting;
    const { op, args } = paint.fill.by;
    // A space that was just chosen begins with black, or with all of its ink.
    const light = op === 'cs' ? 0 : lightAt(args.filter(isNumber));
    const isShown = path && PAINTING.get(operation.op)?.fill && light > 0.5 && seenOfPath(path);
    return isShown ? ops.slice(path.from, rank).flatMap(step => movedStep(step, paint.space)) : [];
  });
  return shown.flat().join(' ');
}

/** An operation of a path, in the space around this one. */
function movedStep({ op, args }: ContentOp, space: Matrix): string[] {
  const numbers = args.filter(isNumber);
  const moved = (operator: string, points: readonly number[]) => {
    const places = points.flatMap((x, at) => (at % 2 ? [] : applyMatrix(space, [x, points[at + 1] ?? 0])));
    return [...places.map(formatExact), operator].join(' ');
  };
  if (op === 'W' || op === 'W*') return [];
  if (op !== 're') return [moved(op, numbers)];
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  const [right, top] = [x + width, y + height];
  return [moved('m', [x, y]), moved('l', [right, y]), moved('l', [right, top]), moved('l', [x, top]), moved('h', [])];
}

function lightAt(values: readonly number[]): number {
  const light = lightOf(kindByCount(values.length), values);
  return light ? grayOf('rgb', light) : 1;
}

/** How much is seen around the drawing of a mask, from 0 to 1. */
export const strengthAround = ({ dict }: SoftMask) => {
  const backdrop = nameAt(dict, 'S') === 'Luminosity' ? (numbersAt(dict, 'BC') as number[] | undefined) : undefined;
  return backdrop ? lightAt(backdrop) : 0;
};

/** The mask as a drawing in the colour that is seen through it. Nothing for gradients, and pictures that have colours. */
export async function paintedMask(mask: SoftMask, color: MaskedColor): Promise<PDFRef | undefined> {
  const { dict } = mask;
  const form = streamAt(dict, 'G');
  const hasCurve = entryAt(dict, 'TR') !== undefined && nameAt(dict, 'TR') !== 'Identity';
  if (!form || hasCurve) return undefined;
  const tellsLight = nameAt(dict, 'S') === 'Luminosity';
  const coversGround = strengthAround(mask) > FAINTEST;

  async function drawn(object: PDFStream | undefined, depth: number): Promise<PDFRef | undefined> {
    if (!object || depth > MAX_DEPTH) return undefined;
    if (nameAt(object.dict, 'Subtype') === 'Form') return drawnForm(object, depth);
    if (entryAt(object.dict, 'ImageMask')) return object.dict.context.getObjectRef(object);
    return tellsLight ? paintedImage(object, color, coversGround) : undefined;
  }

  async function drawnForm(form: PDFStream, depth: number): Promise<PDFRef | undefined> {
    const data = readableBytes(form, LONGEST);
    if (!data) return undefined;
    const { context } = form.dict;
    const resources = dictAt(form.dict, 'Resources');
    const XObject = context.obj({});
    const first = color.writtenAt(tellsLight ? 0 : 1);
    const changes: Change[] = depth > 0 ? [] : [{ start: 0, end: 0, text: `${first} ${forStrokes(first)} ` }];
    for (const { op, args, start, end } of parseContent(data)) {
      const [name] = args;
      if (op === 'sh' || op === 'BI') return undefined;
      if (op === 'gs' || op === 'cs' || op === 'CS') changes.push({ start, end, text: '' });
      else if (/^(g|rg|k|scn?)$/i.test(op)) {
        const values = args.filter(isNumber);
        if (values.length < args.length) return undefined;
        const written = color.writtenAt(tellsLight ? lightAt(values) : 1);
        changes.push({ start, end, text: op < 'a' ? forStrokes(written) : written });
      } else if (op === 'Do' && isName(name)) {
        const part = await drawn(streamAt(dictAt(resources, 'XObject'), name.v), depth + 1);
        if (!part) return undefined;
        setEntry(XObject, name.v, part);
      }
    }
    const stream = await contentStream(context, [latin1(withChanges(data, changes))]);
    const [BBox, Matrix] = ['BBox', 'Matrix'].map(key => objectAt(form.dict, key));
    const Resources = { Font: dictAt(resources, 'Font'), XObject, ColorSpace: { [color.spaceName]: color.space } };
    setEntries(stream.dict, { Type: 'XObject', Subtype: 'Form', BBox, Matrix, Resources });
    return context.register(stream);
  }

  return drawnForm(form, 0);
}

const forStrokes = (written: string) =>
  written.replace(/(?<=\s)(cs|scn?|g|rg|k)(?=\s|$)/g, operator => operator.toUpperCase());

/** An image of a mask in the colour that is seen through it. Its greys become a palette: the data stays. */
function paintedImage(image: PDFStream, color: MaskedColor, coversGround: boolean): PDFRef | undefined {
  const bits = numberAt(image.dict, 'BitsPerComponent') ?? 8;
  const isPacked = oneOrManyAt(image.dict, 'Filter').map(asName).includes('JPXDecode');
  if (kindOf(objectAt(image.dict, 'ColorSpace')) !== 'gray' || bits > 8 || isPacked) return undefined;
  const highest = 2 ** bits - 1;
  const [low = 0, high = 1] = (numbersAt(image.dict, 'Decode') as number[] | undefined) ?? [];
  const strengths = Array.from({ length: highest + 1 }, (_, value) => low + (value / highest) * (high - low));
  const palette = strengths.flatMap(strength => color.valuesAt(strength).map(value => Math.round(255 * value)));
  const copy = PDFRawStream.of(image.dict.clone(), image.getContents());
  deleteEntries(copy.dict, 'Decode');
  const lookup = PDFHexString.of(toHex(Uint8Array.from(palette)));
  setEntry(copy.dict, 'ColorSpace', ['Indexed', color.space, highest, lookup]);
  const faint = strengths.flatMap((strength, value) => (strength < FAINTEST ? [value] : []));
  const [from, to] = [faint[0], faint.at(-1)];
  if (!coversGround && from !== undefined && to !== undefined) setEntry(copy.dict, 'Mask', [from, to]);
  return image.dict.context.register(copy);
}

import { type Kind, kindOf, paletteOf } from '../../../grayscale/spaces';
import {
  asList,
  asName,
  asStream,
  dictOf,
  entryAt,
  flagAt,
  numberAt,
  numbersAt,
  objectAt,
  setEntry,
} from '../../../pdf/objects';
import {
  type PDFContext,
  PDFDict,
  PDFHexString,
  type PDFObject,
  PDFRawStream,
  type PDFStream,
} from '../../../pdf/pdflib';
import { toHex } from '../../../pdf/strings';
import type { Tone } from './tone';

type ToneFor = (kind: Kind) => Tone;

/** A function whose results are colours. Programs of PostScript stay as they are. */
function tonedFunction(
  context: PDFContext,
  object: PDFObject | undefined,
  tone: Tone,
  first = 0,
): PDFObject | undefined {
  const parts = asList(object);
  if (object && parts)
    return context.obj(parts.map((part, index) => tonedFunction(context, part, tone, index) ?? null));
  const dict = dictOf(object);
  if (!object || !dict) return object;
  const type = numberAt(dict, 'FunctionType');
  const copy = dict.clone();
  const mix = (key: string, step: number, start?: readonly number[]) => {
    const values = (numbersAt(dict, key) as number[] | undefined) ?? start;
    if (values)
      setEntry(
        copy,
        key,
        values.map((value, index) => tone(value, first + Math.floor(index / step))),
      );
  };
  if (type === 2) {
    mix('C0', 1, [0]);
    mix('C1', 1, [1]);
  } else if (type === 3) {
    const inner = objectAt(dict, 'Functions');
    const functions = asList(inner)?.map(part => tonedFunction(context, part, tone, first) ?? null) ?? [];
    setEntry(copy, 'Functions', functions);
  } else if (type === 0) {
    const range = numbersAt(dict, 'Range') as number[];
    setEntry(copy, 'Decode', (numbersAt(dict, 'Decode') as number[] | undefined) ?? range);
    const decode = numbersAt(copy, 'Decode') as number[];
    setEntry(
      copy,
      'Decode',
      decode.map((value, index) => tone(value, first + Math.floor(index / 2))),
    );
  }
  const stream = asStream(object);
  return context.register(stream ? PDFRawStream.of(copy, stream.getContents()) : copy);
}

export function tonedShading(shading: PDFObject | undefined, toneFor: ToneFor): PDFObject | undefined {
  const dict = dictOf(shading);
  if (!dict || !entryAt(dict, 'Function')) return undefined;
  const copy = dict.clone();
  setEntry(
    copy,
    'Function',
    tonedFunction(dict.context, objectAt(dict, 'Function'), toneFor(kindOf(objectAt(dict, 'ColorSpace')))),
  );
  const stream = asStream(shading);
  return dict.context.register(stream ? PDFRawStream.of(copy, stream.getContents()) : copy);
}

export function tonedPattern(pattern: PDFObject | undefined, toneFor: ToneFor): PDFObject | undefined {
  if (!(pattern instanceof PDFDict)) return undefined;
  const Shading = tonedShading(objectAt(pattern, 'Shading'), toneFor);
  if (!Shading) return undefined;
  const copy = pattern.clone();
  setEntry(copy, 'Shading', Shading);
  return pattern.context.register(copy);
}

/** Its data stays: only the colours that it stands for change. */
export function tonedImage(image: PDFStream, toneFor: ToneFor): PDFObject | undefined {
  const space = objectAt(image.dict, 'ColorSpace');
  if (flagAt(image.dict, 'ImageMask') || !space) return undefined;
  const copy = PDFRawStream.of(image.dict.clone(), image.getContents());
  const [family, base, highest] = asList(space) ?? [];
  if (asName(family) === 'Indexed') {
    const palette = paletteOf(space);
    const kind = kindOf(base);
    if (!palette || kind === 'lab') return undefined;
    const tone = toneFor(kind);
    const mixed = palette.data.map((value, index) => Math.round(255 * tone(value / 255, index % palette.colors)));
    setEntry(copy.dict, 'ColorSpace', [family, base, highest, PDFHexString.of(toHex(mixed))]);
    return image.dict.context.register(copy);
  }
  const kind = kindOf(space);
  const count = { gray: 1, rgb: 3, cmyk: 4, lab: 0, other: asName(family) === 'Separation' ? 1 : 0 }[kind];
  if (!count) return undefined;
  const decode =
    (numbersAt(image.dict, 'Decode') as number[] | undefined) ?? Array.from({ length: 2 * count }, (_, at) => at % 2);
  const tone = toneFor(kind);
  setEntry(
    copy.dict,
    'Decode',
    decode.map((value, index) => tone(value, Math.floor(index / 2))),
  );
  return image.dict.context.register(copy);
}

// Patterns and soft masks may be pictures themselves.
import { isName } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { innerSpace } from '../../content/spaces';
import { IDENTITY } from '../../geometry/geometry';
import { asStream, dictAt, dictOf, nameAt, numberAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';

/** Points: the tile of a hatching is smaller than any signature. */
const LARGEST_HATCHING = 30;
const MAX_DEPTH = 4;
const TELLING = new Set(['BI', 'Tj', 'TJ', "'", '"', 'c', 'v', 'y']);

/** From one colour to another, along a line or a circle: nothing can be read in it. */
export function isPlainShading(shading: PDFObject | undefined): boolean {
  const type = numberAt(dictOf(shading), 'ShadingType');
  return type === 2 || type === 3;
}

export function isPlainPattern(pattern: PDFObject | undefined): boolean {
  const dict = dictOf(pattern);
  const tile = asStream(pattern);
  if (!tile) return isPlainShading(objectAt(dict, 'Shading'));
  const [a, b, c, d] = innerSpace(dict, IDENTITY);
  const width = Math.abs(numberAt(dict, 'XStep') ?? 0) * Math.hypot(a, b);
  const height = Math.abs(numberAt(dict, 'YStep') ?? 0) * Math.hypot(c, d);
  return Math.max(width, height) < LARGEST_HATCHING && isPlainContent(tile);
}

/** Whether a form draws boxes and shadings only. */
export function isPlainContent(form: PDFStream, around?: PDFDict, depth = 0): boolean {
  const data = readableBytes(form);
  if (!data || depth > MAX_DEPTH) return false;
  const resources = dictAt(form.dict, 'Resources') ?? around;
  return parseContent(data).every(({ op, args }) => {
    const name = args.at(-1);
    if (!isName(name)) return !TELLING.has(op);
    if (op === 'sh') return isPlainShading(objectAt(dictAt(resources, 'Shading'), name.v));
    if (op === 'scn' || op === 'SCN') return isPlainPattern(objectAt(dictAt(resources, 'Pattern'), name.v));
    if (op !== 'Do') return true;
    const drawn = streamAt(dictAt(resources, 'XObject'), name.v);
    return !drawn || (nameAt(drawn.dict, 'Subtype') === 'Form' && isPlainContent(drawn, resources, depth + 1));
  });
}

import type { ContentOp } from '../../content/operands';
import { boundsOf, boundsUnder, intersect, invertMatrix, type Rect } from '../../geometry/geometry';
import { numberAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import { imageData } from '../../pdf/streams/imageData';
import { inlineImage } from '../../redaction/drawings/inlineImage';
import type { Plane } from '../../redaction/drawings/jpeg/jpeg';
import { readJpeg } from '../../redaction/drawings/jpeg/readJpeg';
import { unpackImage } from '../../redaction/drawings/unpackImage';
import { zoneInImage } from '../../redaction/drawings/zoneInImage';
import type { Pictures, UnpackedImage } from '../../redaction/pictures';
import { type DrawnImage, imagesOnPage } from '../../text/imagesOnPage';
import type { PageText } from '../../text/pageText';

/** For compressions that only the rendering engine knows. */
export type Unpack = Pick<Pictures, 'unpack'>;

/** How much the tone of paper varies, of 255: it is never quite even where it was scanned. */
const PAPER_NOISE = 48;
/** The share of samples that may be specks of a scan. */
const SPECKS = 0.002;
/** An image in its own space. */
const WHOLE: Rect = [0, 0, 1, 1];

/** Whether a page has a picture that shows something in some zones: scanned text, a seal, a signature. */
export async function showsPictureUnder(
  text: Pick<PageText, 'streams'>,
  zones: readonly Rect[],
  unpack?: Unpack,
): Promise<boolean> {
  for (const { image, content, op, ctm, seen } of imagesOnPage(text)) {
    if (!zones.some(zone => intersect(zone, seen))) continue;
    const { data, ops, resources } = content;
    const drawn = image ?? (resources && inlineImage(data, ops[op] as ContentOp, resources));
    if (drawn && (await hasInk(drawn, { ctm, seen }, zones, unpack))) return true;
  }
  return false;
}

/** An image that we can't unpack may show anything. */
async function hasInk(
  image: PDFStream,
  { ctm, seen }: Pick<DrawnImage, 'ctm' | 'seen'>,
  zones: readonly Rect[],
  unpack?: Unpack,
): Promise<boolean> {
  const size = { width: numberAt(image.dict, 'Width') ?? 0, height: numberAt(image.dict, 'Height') ?? 0 };
  const shown = intersect(boundsUnder(invertMatrix(ctm), seen), WHOLE);
  const parts = zones.flatMap((zone): Rect[] => {
    const [inZone] = zoneInImage(zone, ctm, size).map(boundsOf);
    const under = inZone && shown && intersect(inZone, shown);
    if (!under) return [];
    const [left, bottom, right, top] = under;
    return [[left, 1 - top, right, 1 - bottom]];
  });
  if (!parts.length) return false;
  try {
    const packed = imageData(image);
    if (packed.filter === 'DCTDecode') {
      const { planes } = readJpeg(packed.data, numberAt(packed.parameters, 'ColorTransform'));
      return planes.some(plane => isUneven(parts.flatMap(part => tones(plane, part))));
    }
    const unpacked = await unpackImage(image, packed, unpack);
    const found = parts.map(part => samples(unpacked, part));
    return Array.from({ length: unpacked.colors }, (_, color) => found.flatMap(part => part[color] ?? [])).some(
      isUneven,
    );
  } catch {
    return true;
  }
}

/** Whether more than some specks differ from the paper. */
function isUneven(values: number[]): boolean {
  const paper = values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  return values.filter(value => Math.abs(value - paper) > PAPER_NOISE).length > SPECKS * values.length;
}

/** Places in a part of an image, from its upper left corner, and not too many. */
function* placesIn([left, top, right, bottom]: Rect, width: number, height: number) {
  const step = Math.max(1, Math.floor(Math.sqrt(((right - left) * width * (bottom - top) * height) / MOST_PLACES)));
  for (let y = Math.floor(top * height); y < Math.ceil(bottom * height); y += step) {
    for (let x = Math.floor(left * width); x < Math.ceil(right * width); x += step) yield [x, y] as const;
  }
}
const MOST_PLACES = 250_000;

/** The samples of each colour. */
function samples({ width, height, data, bits, colors }: UnpackedImage, part: Rect): number[][] {
  const rowBytes = Math.ceil((width * bits * colors) / 8);
  const most = 2 ** Math.min(bits, 8) - 1;
  const found: number[][] = Array.from({ length: colors }, () => []);
  for (const [x, y] of placesIn(part, width, height)) {
    for (let color = 0; color < colors; color++) {
      const bit = (x * colors + color) * bits;
      const byte = data[y * rowBytes + (bit >> 3)] ?? 0;
      found[color]?.push((((byte >> Math.max(0, 8 - bits - (bit & 7))) & most) * 255) / most);
    }
  }
  return found;
}

/** How much each block of a JPEG differs from even paper: by its tone, or by what varies in it. */
function tones({ width, height, rowBlocks, blocks, steps }: Plane, part: Rect): number[] {
  const found: number[] = [];
  for (const [x, y] of placesIn(part, Math.ceil(width / 8), Math.ceil(height / 8))) {
    const block = blocks.subarray((y * rowBlocks + x) * 64, (y * rowBlocks + x + 1) * 64);
    const tone = ((block[0] ?? 0) * (steps[0] ?? 1)) / 8;
    let change = 0;
    for (let rank = 1; rank < 64; rank++) change += Math.abs((block[rank] ?? 0) * (steps[rank] ?? 1)) / 8;
    found.push(change > PAPER_NOISE ? tone + 2 * PAPER_NOISE : tone);
  }
  return found;
}

import { isName } from '../../content/operands';
import { pageContentBytes } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import { changedSpace, unitBox } from '../../content/spaces';
import { IDENTITY, type Matrix, type Rect, type Size } from '../../geometry/geometry';
import { asDict, asName, dictAt, inheritedAt, nameAt, objectAt, oneOrManyAt, streamAt } from '../../pdf/objects';
import { pageRotation, visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage, PDFStream } from '../../pdf/pdflib';
import { jpegHeader } from '../../pictures/jpegHeader';

/** The photograph that a page is. */
export interface PageScan {
  jpeg: Uint8Array<ArrayBuffer>;
  /** From its unit square, upright, to page space. */
  matrix: Matrix;
  /** Of the page. */
  rotation: number;
}

/** That of a scan is a line or two. */
const LONGEST_CONTENT = 1000;
/** What the picture may lack of the page, or have too much. */
const MOST_BESIDE = 0.02;
/** Of a JPEG file, in bytes. */
const MOST_AFTER_END = 64;
/** They would change what is seen of it. */
const CHANGING = ['SMask', 'Mask', 'ImageMask', 'Decode', 'OC', 'DecodeParms'];

/** Of a page that shows one JPEG picture and nothing else. What is drawn in any other way gives nothing. */
export function scanOnPage(page: PDFPage, seen: Rect = visibleBox(page)): PageScan | undefined {
  const content = pageContentBytes(page, undefined, () => {});
  if (content.length > LONGEST_CONTENT) return undefined;
  const outer: Matrix[] = [];
  let space = IDENTITY;
  let scan: PageScan | undefined;
  for (const operation of parseContent(content)) {
    const { op, args } = operation;
    if (op === 'q') outer.push(space);
    else if (op === 'Q') space = outer.pop() ?? space;
    else if (op === 'cm') space = changedSpace(operation, space);
    else {
      if (scan) return undefined;
      const name = args.at(-1);
      const resources = asDict(inheritedAt(page.node, 'Resources'));
      const image = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
      const jpeg = image && plainJpeg(image);
      if (!jpeg || !isEven(space, jpeg) || !fills(unitBox(space), seen)) return undefined;
      scan = { jpeg: jpeg.bytes, matrix: space, rotation: pageRotation(page) };
    }
  }
  return scan;
}

/** Neither mirrored nor stretched. */
function isEven([a, b, c, d]: Matrix, { width, height }: Size) {
  const stretch = (Math.hypot(a, b) * height) / (Math.hypot(c, d) * width);
  return a * d > b * c && Math.abs(stretch - 1) < 0.03;
}

const fills = (rect: Rect, box: Rect) => {
  const most = MOST_BESIDE * Math.max(box[2] - box[0], box[3] - box[1]);
  return rect.every((side, index) => Math.abs(side - (box[index] as number)) <= most);
};

function plainJpeg(image: PDFStream) {
  const { dict } = image;
  if (nameAt(dict, 'Subtype') !== 'Image' || CHANGING.some(key => objectAt(dict, key))) return undefined;
  if (oneOrManyAt(dict, 'Filter').map(asName).join() !== 'DCTDecode') return undefined;
  const [space] = oneOrManyAt(dict, 'ColorSpace').map(asName);
  const bytes = new Uint8Array(image.getContents());
  const header = jpegHeader(bytes);
  if (header?.upright !== IDENTITY || header.colors === 4 || !isWhole(bytes)) return undefined;
  const { width, height } = header;
  return ['DeviceGray', 'DeviceRGB', 'CalGray', 'CalRGB', 'ICCBased'].includes(space ?? '')
    ? { bytes, width, height }
    : undefined;
}

/** Of a file that was cut off, decoders give nothing, and the rendering engine what is there. */
function isWhole(jpeg: Uint8Array) {
  const end = jpeg.lastIndexOf(0xd9);
  return jpeg[end - 1] === 0xff && end > jpeg.length - MOST_AFTER_END;
}

import { pageContentBytes } from '../../content/pageContent';
import { paintingsOf } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { unitBox } from '../../content/spaces';
import { IDENTITY, type Matrix, type Rect, type Size } from '../../geometry/geometry';
import { asDict, asName, inheritedAt, nameAt, objectAt, oneOrManyAt } from '../../pdf/objects';
import { pageRotation, visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage, PDFStream } from '../../pdf/pdflib';
import { jpegHeader } from '../../pictures/jpegHeader';

/** The photograph that a page is. */
export interface PageScan {
  jpeg: Uint8Array<ArrayBuffer>;
  /** From its unit square, upright, to page space. */
  matrix: Matrix;
  /** By which readers turn the page. */
  rotation: number;
}

/** In bytes: the content of a scan is a line or two. */
const LONGEST_CONTENT = 1000;
/** What only places a picture: any other operation may change how it looks. */
const PLACING = ['q', 'Q', 'cm', 'Do'];
/** What the picture may lack of the page, or have too much. */
const MOST_BESIDE = 0.02;
/** How many bytes may follow the end of a JPEG file. */
const MOST_AFTER_END = 64;
/** Entries of an image that change what is seen of it. */
const CHANGING = ['SMask', 'Mask', 'ImageMask', 'Decode', 'OC', 'DecodeParms'];

/** The scan on a page that shows one JPEG picture and nothing else. What is drawn in any other way gives nothing. */
export function scanOnPage(page: PDFPage, seen: Rect = visibleBox(page)): PageScan | undefined {
  const content = pageContentBytes(page, undefined, () => {});
  if (content.length > LONGEST_CONTENT) return undefined;
  const ops = parseContent(content);
  if (!ops.every(({ op }) => PLACING.includes(op))) return undefined;
  const [painting, ...others] = paintingsOf(ops, asDict(inheritedAt(page.node, 'Resources')));
  const jpeg = painting?.drawn && !others.length ? plainJpeg(painting.drawn) : undefined;
  if (!painting || !jpeg) return undefined;
  const { space } = painting.paint;
  const isScan = isEven(space, jpeg) && fills(unitBox(space), seen);
  return isScan ? { jpeg: jpeg.bytes, matrix: space, rotation: pageRotation(page) } : undefined;
}

/** Whether this space neither mirrors nor stretches a picture. */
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

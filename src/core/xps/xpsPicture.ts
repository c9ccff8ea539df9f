/*
 * Puts pictures into a PDF in two steps. The header is read at once, which gives the caller a
 * reference and a size to lay out the page with; decoding and embedding run on as a promise that
 * is handed to the caller's callback. The reference has no object until that promise settles, so
 * it must be awaited before the document is saved.
 */
import { embedPrepared } from '../creation/embedPrepared';
import type { PreparedImage } from '../creation/preparedImage';
import type { Size } from '../geometry/geometry';
import { packTiff, tiffImages } from '../images/tiff/tiff';
import { type PDFContext, type PDFObject, PDFRawStream, type PDFRef } from '../pdf/pdflib';
import { bytesToNumber, findWord, standsAt } from '../pdf/strings';
import { jpegHeader } from '../pictures/jpegHeader';

export interface XpsPicture {
  ref: PDFRef;
  /** In XPS units, by its resolution. */
  size: Size;
  /** Without a resolution, its size is a guess. */
  isSizeKnown: boolean;
}

interface Pixels extends Size {
  /** Pixels per inch. */
  resolution?: { x: number; y: number };
  /**
   * Called after the size is known; a rejection here is what marks the picture as damaged.
   */
  prepare(): Promise<PreparedImage>;
}

const UNITS_PER_INCH = 96;
const INCHES_PER_METRE = 1 / 0.0254;
const CENTIMETRES_PER_INCH = 2.54;

/**
 * Nothing for what a PDF can't hold, such as JPEG XR. `later` is told of what takes time, and whether it goes well: a
 * picture that turns out to be damaged draws nothing.
 */
export function takePicture(context: PDFContext, bytes: Uint8Array, later: (isSound: Promise<boolean>) => void) {
  const pixels = readPixels(bytes);
  if (!pixels) return undefined;
  const ref = context.nextRef();
  // An empty form can be drawn like a picture, so pages that already name the reference stay
  // valid.
  const nothing = () =>
    PDFRawStream.of(context.obj({ Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 1, 1] }), new Uint8Array());
  // Either outcome assigns an object to the reference, and a failure becomes false instead of a
  // rejection.
  later(
    embedPixels(context, pixels).then(
      image => {
        context.assign(ref, image);
        return true;
      },
      () => {
        context.assign(ref, nothing());
        return false;
      },
    ),
  );
  const { width, height, resolution } = pixels;
  const isSizeKnown = resolution !== undefined && resolution.x > 0 && resolution.y > 0;
  const { x, y } = isSizeKnown ? resolution : { x: UNITS_PER_INCH, y: UNITS_PER_INCH };
  // 300 pixels at 150 per inch are 300 * 96 / 150 = 192 units. With no usable resolution, one
  // pixel is one unit.
  const size = { width: (width * UNITS_PER_INCH) / x, height: (height * UNITS_PER_INCH) / y };
  return { ref, size, isSizeKnown } satisfies XpsPicture;
}

/**
 * embedPrepared returns a reference of its own, but pages already hold the one from takePicture,
 * so the object itself is fetched to be assigned there.
 */
async function embedPixels(context: PDFContext, pixels: Pixels) {
  const { ref } = await embedPrepared(context, await pixels.prepare());
  return context.lookup(ref) as PDFObject;
}

function readPixels(bytes: Uint8Array): Pixels | undefined {
  const jpeg = jpegHeader(bytes);
  if (jpeg) return { ...jpeg, resolution: jpegResolution(bytes), prepare: async () => ({ format: 'jpg', bytes }) };
  if (standsAt(bytes, '\x89PNG', 0)) {
    // IHDR is the first chunk of a PNG: after 8 bytes of signature and 8 of chunk length and type
    // come width and height.
    const [width, height] = [bytesToNumber(bytes, 16, 20), bytesToNumber(bytes, 20, 24)];
    return { width, height, resolution: pngResolution(bytes), prepare: async () => ({ format: 'png', bytes }) };
  }
  // JPEG XR begins with "II" as well.
  return standsAt(bytes, 'II*\0', 0) || standsAt(bytes, 'MM\0*', 0) ? readTiff(bytes) : undefined;
}

/** Of the JFIF header, which comes first. */
function jpegResolution(bytes: Uint8Array) {
  // Unit 0 means that the two numbers are only a ratio, which says nothing about size. 118 per
  // centimetre become about 300 per inch.
  const unit = standsAt(bytes, 'JFIF', 6) ? bytes[13] : 0;
  const factor = unit === 1 ? 1 : CENTIMETRES_PER_INCH;
  return unit ? { x: factor * bytesToNumber(bytes, 14, 16), y: factor * bytesToNumber(bytes, 16, 18) } : undefined;
}

function pngResolution(bytes: Uint8Array) {
  // The pHYs chunk has to come before the pixels, among which the same four letters could turn up
  // by chance.
  const header = bytes.subarray(0, findWord(bytes.subarray(0, 65536), 'IDAT'));
  const at = findWord(header, 'pHYs');
  // After the four letters come x, y and a unit byte, where 1 stands for the metre. 2835 per metre
  // are about 72 per inch.
  if (at < 0 || header[at + 12] !== 1) return undefined;
  const perInch = (place: number) => bytesToNumber(header, place, place + 4) / INCHES_PER_METRE;
  return { x: perInch(at + 4), y: perInch(at + 8) };
}

function readTiff(bytes: Uint8Array): Pixels | undefined {
  try {
    const [image] = tiffImages(bytes);
    if (!image) return undefined;
    const { width, height, resolution } = image;
    // Only the first image of the file counts. Its pixels are unpacked here, later than the try
    // block around it, so a failure rejects the promise instead of giving undefined.
    return { width, height, resolution, prepare: async () => ({ ...(await packTiff(image)), width, height }) };
  } catch {
    return undefined;
  }
}

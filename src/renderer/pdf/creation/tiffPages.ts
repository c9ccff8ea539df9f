import type { PreparedImage } from '../../../core/creation/preparedImage';
import { decodeTiff, packTiff, type TiffImage, tiffImages } from '../../../core/images/tiff/tiff';
import { uprightBy } from '../../../core/pictures/jpegHeader';
import { drawPixels, encodeCanvas, penOf } from '../pictures/canvas';

/** Of a pixel, beside its width: faxes have half as many lines. */
const pixelHeight = ({ resolution }: TiffImage) => (resolution ? resolution.x / resolution.y : 1);

/** The images of a TIFF file as a PDF holds them, each decoded when it is asked for. */
export async function* packedTiffPages(bytes: Uint8Array): AsyncGenerator<PreparedImage> {
  for (const image of tiffImages(bytes)) {
    const { width, height, orientation } = image;
    yield { ...(await packTiff(image)), width, height, orientation, pixelHeight: pixelHeight(image) };
  }
}

/** The pages of a TIFF file as PNG files, upright and in their shape, from the page `first` on. */
export async function* tiffPages(bytes: Uint8Array, first = 0): AsyncGenerator<Uint8Array> {
  for await (const { canvas } of drawnTiffPages(bytes, false, first)) yield encodeCanvas(canvas);
}

/** With `isExact`, a picture in black and white gets no grey where it is stretched. */
export async function* drawnTiffPages(bytes: Uint8Array, isExact = false, first = 0) {
  for (const image of tiffImages(bytes).slice(first)) {
    const stored = drawPixels(await decodeTiff(image));
    const canvas = drawUpright(stored, image.orientation, pixelHeight(image), isExact);
    yield { canvas, dpi: image.resolution?.x };
  }
}

function drawUpright(stored: OffscreenCanvas, orientation: number, pixelHeight: number, isExact: boolean) {
  const upright = uprightBy(orientation);
  const [width, height] = [stored.width, Math.max(1, Math.round(stored.height * pixelHeight))];
  const canvas = upright[0] ? new OffscreenCanvas(width, height) : new OffscreenCanvas(height, width);
  const pen = penOf(canvas);
  pen.imageSmoothingEnabled = !isExact;
  // `upright` leads from one unit square to another, in which y goes upwards.
  pen.transform(canvas.width, 0, 0, -canvas.height, 0, canvas.height);
  pen.transform(...upright);
  pen.transform(1, 0, 0, -1, 0, 1);
  pen.drawImage(stored, 0, 0, 1, 1);
  return canvas;
}

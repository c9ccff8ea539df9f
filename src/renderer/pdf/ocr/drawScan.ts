import { invertMatrix, type Matrix, multiplyMatrices, type Size } from '../../../core/geometry/geometry';
import { type GrayImage, reduceGray } from '../../../core/ocr/picture/grayImage';
import { turned } from '../../../core/ocr/picture/pagePicture';
import type { PageScan } from '../../../core/ocr/picture/scanOnPage';
import { type DrawnPicture, isIdentity, MOST_KEPT, pictureOn, TO_READ } from './drawnPicture';

/** In dots per inch: a scan between them is read as it is. */
const [COARSE, FINE] = [240, 400];

let last: VideoFrame | undefined;

/**
 * Faster than by the rendering engine, and nothing of the picture is lost. `turn` is added to the page's own. A picture
 * that is `kept` stays as fine as it is: larger it would show no more, and smaller less.
 */
export async function drawScan(
  { jpeg, matrix, rotation }: PageScan,
  turn: number,
  kept: boolean,
): Promise<DrawnPicture> {
  last?.close();
  const decoder = new ImageDecoder({ data: jpeg, type: 'image/jpeg', colorSpaceConversion: 'none' });
  const { image } = await decoder.decode();
  decoder.close();
  last = image;
  const { displayWidth: width, displayHeight: height } = image;
  const own = (72 * width) / Math.hypot(matrix[0], matrix[1]);
  const wanted = kept || (own > COARSE && own < FINE) ? own : TO_READ.dpi;
  const dpi = Math.min(wanted, own * Math.sqrt((kept ? MOST_KEPT : TO_READ.maxPixels) / (width * height)));
  const scale = dpi / own;

  const lying = Math.round((Math.atan2(matrix[1], matrix[0]) * 2) / Math.PI) * 90;
  const upright = turned({ width: width * scale, height: height * scale }, rotation + turn - lying);
  const toCanvas = multiplyMatrices([scale, 0, 0, scale, 0, 0], upright.matrix);
  const toPage = multiplyMatrices([1 / width, 0, 0, -1 / height, 0, 1], matrix);

  const facts = { ...upright.size, dpi, toPage: multiplyMatrices(invertMatrix(toCanvas), toPage) };
  const picture = pictureOn(image, facts, toCanvas);
  let gray = isIdentity(toCanvas) ? await brightnessOf(image) : undefined;

  function draw(how: Matrix, size: Size) {
    const [scale, ...others] = how;
    const isReduced = scale > 0 && scale < 1 && String(others) === String([0, 0, scale, 0, 0]);
    if (gray && isReduced) return reduceGray(gray, size);
    if (!isIdentity(how)) return picture.draw(how, size);
    const asItIs = gray;
    // Whoever gets it may change it.
    gray = undefined;
    return asItIs ?? picture.draw(how, size);
  }
  return { ...picture, draw };
}

/** JPEG files store it apart from their colours (JFIF 1.02). Nothing for those that don't. */
async function brightnessOf(image: VideoFrame): Promise<GrayImage | undefined> {
  const { displayWidth: width, displayHeight: height, format, colorSpace } = image;
  if (!/^I4\d\d$/.test(format ?? '') || !colorSpace.fullRange) return undefined;
  const planes = new Uint8Array(image.allocationSize());
  const [brightness] = await image.copyTo(planes);
  if (!brightness || brightness.stride !== width) return undefined;
  return { width, height, data: planes.subarray(brightness.offset, brightness.offset + width * height) };
}

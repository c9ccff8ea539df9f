import { jpegHeader } from '../../pictures/jpegHeader';
import { emptyImage, type RasterImage } from '../../pictures/rasterImage';
import { packBlackAndWhite } from './packBlackAndWhite';
import { type PaintRow, rowPainter } from './tiffColors';
import { type TiffDirectory, tiffDirectories } from './tiffDirectory';
import { packedJpeg, wholeJpeg } from './tiffJpeg';
import { COLORS, COMPRESSION, cutShort, type TiffBlock, type TiffLayout, tiffBlocks, tiffLayout } from './tiffLayout';
import { interleave, samplesAsBytes, unshare } from './tiffSamples';
import { unpackTiffBlock } from './unpackTiffBlock';

/** An image of a TIFF file. Its pixels are decoded when they are asked for, one image at a time. */
export interface TiffImage {
  /** In pixels, as they are stored. */
  width: number;
  height: number;
  /** Pixels per inch; faxes have two. Nothing when the file doesn't say. */
  resolution?: { x: number; y: number };
  /** How the stored pixels are to be turned: 1 to 8, as in JPEG files. */
  orientation: number;
  /** What the decoder reads. */
  source: TiffDirectory;
}

/** An image in the smallest form that a PDF can hold. */
export type PackedTiff =
  /** Group 4 data: entries of /DecodeParms beside /Columns and /Rows, which are the image's width and height. */
  | { format: 'fax'; bytes: Uint8Array; parameters: { K: -1; BlackIs1: boolean } }
  /** A whole JPEG file. */
  | { format: 'jpg'; bytes: Uint8Array }
  /** Samples from black (0) to white, in rows of whole bytes: what an uncompressed /DeviceGray image holds. */
  | { format: 'gray'; bytes: Uint8Array; bitsPerComponent: 1 | 8 }
  | { format: 'rgba'; bytes: RasterImage['pixels'] };

/** The images of a TIFF file in their order, without its thumbnails. Fails with a sentence for the user. */
export function tiffImages(bytes: Uint8Array): TiffImage[] {
  const images = tiffDirectories(bytes).filter(directory => directory.number('width') && directory.number('height'));
  const whole = images.filter(image => !isReduced(image));
  return (whole.length ? whole : images).map(source => ({
    width: source.number('width'),
    height: source.number('height'),
    resolution: resolutionOf(source),
    orientation: source.number('orientation', 1),
    source,
  }));
}

/** A smaller copy of another image, or a mask for it. */
const isReduced = (image: TiffDirectory) =>
  (image.number('newSubfileType') & 5) !== 0 || image.number('subfileType') === 2;

const [NO_UNIT, CENTIMETRES] = [1, 3];
/** For a file that only tells how high a pixel is beside its width. */
const USUAL_RESOLUTION = 150;

function resolutionOf(image: TiffDirectory) {
  const [x, y] = [image.number('xResolution'), image.number('yResolution')];
  const unit = image.number('resolutionUnit', 2);
  const scale = unit === NO_UNIT ? USUAL_RESOLUTION / Math.max(x, y) : unit === CENTIMETRES ? 2.54 : 1;
  const isLikely = (value: number) => value * scale >= 10 && value * scale <= 10_000;
  if (!isLikely(x) || !isLikely(y) || (unit === NO_UNIT && x === y)) return undefined;
  return { x: x * scale, y: y * scale };
}

/** Fails with a sentence for the user. */
export async function decodeTiff({ source }: TiffImage): Promise<RasterImage> {
  const layout = tiffLayout(source);
  const isJpeg = [COMPRESSION.jpeg, COMPRESSION.oldJpeg].includes(layout.compression);
  const unpackJpeg = isJpeg ? (await import('../../pictures/engineDecoders')).unpackJpeg : undefined;
  const colors = isJpeg && layout.colors === COLORS.ycc ? COLORS.rgb : layout.colors;
  const paint = rowPainter(source, { ...layout, colors });
  const image = emptyImage(layout.width, layout.height);
  for (const block of tiffBlocks(source, layout)) {
    const planes = block.planes.map(stored => {
      if (unpackJpeg) return jpegSamples(wholeJpeg(stored, source, layout), layout, unpackJpeg);
      const unpacked = unpackTiffBlock(stored, block.rows, source, layout);
      return unshare(samplesAsBytes(unpacked, block.rows, source, layout), block.rows, layout);
    });
    paintBlock(interleave(planes), block, layout, paint, image);
  }
  return image;
}

function jpegSamples(
  jpeg: Uint8Array,
  { blockWidth, blockHeight }: TiffLayout,
  unpackJpeg: typeof import('../../pictures/engineDecoders').unpackJpeg,
) {
  const header = jpegHeader(jpeg);
  // Before memory is taken for it.
  if (header?.width !== blockWidth || header.height > blockHeight) throw cutShort();
  try {
    return unpackJpeg(jpeg, header);
  } catch (cause) {
    throw cutShort(cause);
  }
}

function paintBlock(
  samples: Uint8Array,
  { x, y, rows }: TiffBlock,
  { blockWidth, samples: perPixel }: TiffLayout,
  paint: PaintRow,
  { width, height, pixels }: RasterImage,
) {
  const columns = Math.min(blockWidth, width - x);
  for (let row = 0; row < Math.min(rows, height - y); row++)
    paint(samples, row * blockWidth * perPixel, pixels, 4 * ((y + row) * width + x), columns);
}

/** For a PDF: black and white stays so, and compressed data stays as it is where a PDF can hold it. */
export async function packTiff(image: TiffImage): Promise<PackedTiff> {
  const { source } = image;
  const layout = tiffLayout(source);
  const jpeg = packedJpeg(source, layout);
  if (jpeg) return { format: 'jpg', bytes: jpeg };
  const fax = packBlackAndWhite(source, layout);
  if (fax) return fax;
  const { pixels } = await decodeTiff(image);
  const isGray = layout.colors === COLORS.whiteIsZero || layout.colors === COLORS.blackIsZero;
  if (!isGray || source.numbers('extraSamples').length > 0) return { format: 'rgba', bytes: pixels };
  const bytes = new Uint8Array(pixels.length / 4);
  for (let at = 0; at < bytes.length; at++) bytes[at] = pixels[4 * at] as number;
  return { format: 'gray', bytes, bitsPerComponent: 8 };
}

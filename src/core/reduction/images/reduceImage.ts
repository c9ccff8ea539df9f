import { t } from '../../i18n';
import { encodeTiledJpx } from '../../images/jpeg2000/encodeTiledJpx';
import { wrapJp2 } from '../../images/jpeg2000/wrapJp2';
import { deflate } from '../../pdf/streams/deflate';
import { streamBytes } from '../../pdf/streams/streamBytes';
import type { ImageCodec, ScalingMethod } from '../../pictures/imageCodec';
import type { RasterImage } from '../../pictures/rasterImage';
import { storedJpeg } from '../../pictures/storedJpeg';
import type { DownsampleSettings } from '../reduction';
import type { ResampleCandidate } from './candidates';
import { jpxRatio } from './presets';
import type { ImageReplacement } from './replaceImage';
import { isDrawing, toRgba, toSamples } from './samples';

export interface ReducedImage {
  image: ImageReplacement;
  softMask: ImageReplacement | undefined;
}

/** An image at its target size, with its samples compressed. Nothing when it would not be smaller. */
export async function reduceImage(
  candidate: ResampleCandidate,
  { quality, method = 'bicubic', compression = 'auto' }: DownsampleSettings,
  codec: ImageCodec,
): Promise<ReducedImage | undefined> {
  const { stream, encoding, components, softMask, targetWidth: width, targetHeight: height } = candidate;

  if (width * height > MOST_PIXELS) throw new Error('a picture that takes too much memory');

  async function pictureOf() {
    const jpeg = encoding === 'jpeg' ? storedJpeg(stream)?.jpeg : undefined;
    if (jpeg) return { picture: await codec.resizeJpeg(jpeg, width, height, method) };
    const samples = streamBytes(stream);
    if (samples.length < candidate.width * candidate.height * components)
      throw new Error(t('Données d’image incomplètes.'));
    return {
      picture: await scaled(samples, components, candidate, method, codec),
      isSharp: isDrawing(samples, components),
    };
  }
  async function encode(picture: RasterImage, isSharp = false): Promise<ImageReplacement> {
    if (compression === 'jpx' || compression === 'jpxlossy') {
      const ratio = compression === 'jpx' ? undefined : jpxRatio(quality);
      const samples = toSamples(picture, components);
      const codestream = await (codec.encodeJpx ?? encodeTiledJpx)(samples, width, height, components, ratio);
      // ISO 32000-1, 7.4.9: strict readers want the whole file.
      return { bytes: wrapJp2(codestream, width, height, components), filter: 'JPXDecode', width, height };
    }
    if (compression === 'zip' || (compression === 'auto' && isSharp)) return deflated(picture, components);
    return { bytes: await codec.encodeJpeg(picture, quality, components), filter: 'DCTDecode', width, height };
  }

  const { picture, isSharp } = await pictureOf();
  if (picture?.width !== width || picture.height !== height) throw new Error('a picture that can’t be decoded');
  const image = await encode(picture, isSharp);
  const mask = softMask && (await deflated(await scaled(streamBytes(softMask.stream), 1, candidate, method, codec), 1));
  const before = stream.contents.length + (softMask?.stream.contents.length ?? 0);
  return image.bytes.length + (mask?.bytes.length ?? 0) < before ? { image, softMask: mask } : undefined;
}

/** What can't be left out beforehand must have room in memory, several times. */
const MOST_PIXELS = 70_000_000;

async function scaled(
  samples: Uint8Array,
  components: 1 | 3,
  { width, height, targetWidth, targetHeight }: ResampleCandidate,
  method: ScalingMethod,
  codec: ImageCodec,
) {
  const step = method === 'subsample' ? 1 : Math.floor(Math.min(width / targetWidth, height / targetHeight));
  if ((width * height) / step ** 2 > MOST_PIXELS) throw new Error('a picture that takes too much memory');
  const picture = toRgba(samples, components, { width, height }, step);
  const isDone = picture.width === targetWidth && picture.height === targetHeight;
  return isDone ? picture : codec.resize(picture, targetWidth, targetHeight, method);
}

async function deflated(picture: RasterImage, components: 1 | 3): Promise<ImageReplacement> {
  const { width, height } = picture;
  return { bytes: await deflate(toSamples(picture, components)), filter: 'FlateDecode', width, height };
}

import { encodeTiledJpx } from '../../images/jpeg2000/encodeTiledJpx';
import { wrapJp2 } from '../../images/jpeg2000/wrapJp2';
import { deflate } from '../../pdf/streams/deflate';
import { streamBytes } from '../../pdf/streams/streamBytes';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { RasterImage } from '../../pictures/rasterImage';
import { storedJpeg } from '../../pictures/storedJpeg';
import type { DownsampleSettings } from '../reduction';
import type { ResampleCandidate } from './candidates';
import { jpxRatio } from './presets';
import { reduceInks } from './reduceInks';
import type { ImageReplacement } from './replaceImage';
import { isDrawing, toSamples } from './samples';
import { checkRoom, rawSamples, scaled } from './scaled';

export interface ReducedImage {
  image: ImageReplacement;
  softMask: ImageReplacement | undefined;
}

/** An image at its target size, with its samples compressed. Nothing when it would not be smaller. */
export async function reduceImage(
  candidate: ResampleCandidate,
  settings: DownsampleSettings,
  codec: ImageCodec,
): Promise<ReducedImage | undefined> {
  const { stream, components, softMask, targetWidth, targetHeight } = candidate;
  checkRoom(targetWidth * targetHeight);
  const image = await (components === 4
    ? reduceInks(candidate, settings, codec)
    : reduceColors(candidate, components, settings, codec));
  const mask =
    softMask &&
    (await deflated(await scaled(streamBytes(softMask.stream), 1, candidate, settings.method ?? 'bicubic', codec), 1));
  const before = stream.contents.length + (softMask?.stream.contents.length ?? 0);
  return image.bytes.length + (mask?.bytes.length ?? 0) < before ? { image, softMask: mask } : undefined;
}

async function reduceColors(
  candidate: ResampleCandidate,
  components: 1 | 3,
  { quality, method = 'bicubic', compression = 'auto' }: DownsampleSettings,
  codec: ImageCodec,
): Promise<ImageReplacement> {
  const { stream, encoding, targetWidth: width, targetHeight: height } = candidate;

  async function pictureOf() {
    const jpeg = encoding === 'jpeg' ? storedJpeg(stream)?.jpeg : undefined;
    if (jpeg) return { picture: await codec.resizeJpeg(jpeg, width, height, method) };
    const samples = rawSamples(candidate);
    return {
      picture: await scaled(samples, components, candidate, method, codec),
      isSharp: isDrawing(samples, components),
    };
  }

  const { picture, isSharp } = await pictureOf();
  if (picture?.width !== width || picture.height !== height) throw new Error('a picture that can’t be decoded');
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

async function deflated(picture: RasterImage, components: 1 | 3): Promise<ImageReplacement> {
  const { width, height } = picture;
  return { bytes: await deflate(toSamples(picture, components)), filter: 'FlateDecode', width, height };
}

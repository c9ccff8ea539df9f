import { t } from '../../i18n';
import { streamBytes } from '../../pdf/streams/streamBytes';
import type { ImageCodec, ScalingMethod } from '../../pictures/imageCodec';
import type { ResampleCandidate } from './candidates';
import { toRgba } from './samples';

/** What can't be left out beforehand must have room in memory, several times. */
const MOST_PIXELS = 70_000_000;

export function checkRoom(pixels: number) {
  if (pixels > MOST_PIXELS) throw new Error('a picture that takes too much memory');
}

/** Those of an image that is no JPEG file. */
export function rawSamples({ stream, width, height, components }: ResampleCandidate): Uint8Array {
  const samples = streamBytes(stream);
  if (samples.length < width * height * components) throw new Error(t('Données d’image incomplètes.'));
  return samples;
}

/** Samples of the candidate, or of its mask, at its target size. */
export async function scaled(
  samples: Uint8Array,
  components: 1 | 3,
  { width, height, targetWidth, targetHeight }: ResampleCandidate,
  method: ScalingMethod,
  codec: ImageCodec,
) {
  const step = method === 'subsample' ? 1 : Math.floor(Math.min(width / targetWidth, height / targetHeight));
  checkRoom((width * height) / step ** 2);
  const picture = toRgba(samples, components, { width, height }, step);
  const isDone = picture.width === targetWidth && picture.height === targetHeight;
  return isDone ? picture : codec.resize(picture, targetWidth, targetHeight, method);
}

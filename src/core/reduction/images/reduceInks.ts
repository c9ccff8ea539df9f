import { numberAt } from '../../pdf/objects';
import { deflate } from '../../pdf/streams/deflate';
import type { ImageCodec } from '../../pictures/imageCodec';
import { jpegHeader } from '../../pictures/jpegHeader';
import { storedJpeg } from '../../pictures/storedJpeg';
import { readJpeg } from '../../redaction/drawings/jpeg/readJpeg';
import { writeJpeg } from '../../redaction/drawings/jpeg/writeJpeg';
import type { DownsampleSettings } from '../reduction';
import type { ResampleCandidate } from './candidates';
import type { ImageReplacement } from './replaceImage';
import { isDrawing, toSamples } from './samples';
import { checkRoom, rawSamples, scaled } from './scaled';

const INKS = [0, 1, 2, 3] as const;

/** A picture for print shops keeps its inks. Browsers know none, so each is scaled and compressed as a grey picture. */
export async function reduceInks(
  candidate: ResampleCandidate,
  { quality, method = 'bicubic', compression = 'auto' }: DownsampleSettings,
  codec: ImageCodec,
): Promise<ImageReplacement> {
  const { encoding, width, height, targetWidth, targetHeight } = candidate;
  const size = { width: targetWidth, height: targetHeight };
  checkRoom(width * height);
  const samples = encoding === 'jpeg' ? await unpacked(candidate) : rawSamples(candidate);
  const inks = INKS.map(ink => alone(samples, ink));
  const isSharp = encoding === 'raw' && inks.every(ink => isDrawing(ink, 1));
  const pictures = await Promise.all(inks.map(ink => scaled(ink, 1, candidate, method, codec)));

  // In JPEG 2000, readers would not turn round the inks of photo programs.
  if (compression === 'zip' || compression === 'jpx' || (compression === 'auto' && isSharp)) {
    return { bytes: await deflate(mixed(pictures.map(each => toSamples(each, 1)))), filter: 'FlateDecode', ...size };
  }
  const files = await Promise.all(pictures.map(picture => codec.encodeJpeg(picture, quality, 1)));
  return { bytes: joined(files), filter: 'DCTDecode', ...size };
}

async function unpacked({ stream }: ResampleCandidate) {
  const { jpeg, parameters } = storedJpeg(stream) ?? {};
  const header = jpeg && jpegHeader(jpeg);
  if (!header) throw new Error('a JPEG that can’t be read');
  const { unpackJpeg } = await import('../../pictures/engineDecoders');
  return unpackJpeg(jpeg, header, numberAt(parameters, 'ColorTransform'));
}

function alone(samples: Uint8Array, ink: number) {
  const found = new Uint8Array(samples.length / 4);
  for (let at = 0; at < found.length; at++) found[at] = samples[4 * at + ink] as number;
  return found;
}

function mixed(inks: readonly Uint8Array[]) {
  const samples = new Uint8Array(4 * (inks[0]?.length ?? 0));
  for (const [ink, own] of inks.entries()) {
    for (let at = 0; at < own.length; at++) samples[4 * at + ink] = own[at] as number;
  }
  return samples;
}

/** One JPEG file of several grey ones. */
function joined(files: readonly Uint8Array[]): Uint8Array {
  const [first, ...others] = files.map(file => readJpeg(file));
  if (!first) throw new Error('no picture to write');
  const planes = [first, ...others].flatMap(({ planes }) => planes).map((plane, at) => ({ ...plane, id: at + 1 }));
  return writeJpeg({ ...first, planes, colorParts: [] });
}

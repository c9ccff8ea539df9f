import { rewritePdf } from '../../forms/rewritePdf';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DownsampleOptions } from '../reduction';
import { downsample } from './downsample';

export interface DownsampledFile {
  /** Those that were given when no picture was reduced. */
  bytes: Uint8Array;
  reduced: number;
  kept: number;
}

/** `downsample` for a finished file. */
export async function downsampleFile(
  bytes: Uint8Array,
  options: DownsampleOptions,
  codec: ImageCodec,
  password?: string,
  onProgress?: (done: number, total: number) => void,
): Promise<DownsampledFile> {
  const written = await rewritePdf(bytes, password, doc => downsample(doc, options, codec, onProgress));
  return { ...written.report, bytes: written.report.reduced ? written.bytes : bytes };
}

/** Of a received print, at the resolution that its profile asks for. */
export const resampleImages = (bytes: Uint8Array, dpi: number, quality: number, codec: ImageCodec) =>
  downsampleFile(bytes, { dpi, quality }, codec);

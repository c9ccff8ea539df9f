import type { ImageCodec } from '../../pictures/imageCodec';
import type { DownsampleOptions, ReductionReport } from '../../reduction/reduction';
import { rebuildFile } from './rebuildFile';

export interface DownsampledFile {
  /** Those that were given when no picture was reduced. */
  bytes: Uint8Array;
  reduced: number;
  kept: number;
}

/** Lowers the resolution of the pictures of a finished file. `onProgress` is called before each of them. */
export async function downsampleFile(
  bytes: Uint8Array,
  options: DownsampleOptions,
  codec: ImageCodec,
  password?: string,
  onProgress?: (done: number, total: number) => void,
): Promise<DownsampledFile> {
  const built = await rebuildFile(bytes, password, {
    reduce: { downsample: options },
    codec,
    onProgress: (done, total, what) => what === 'images' && onProgress?.(done, total),
  });
  const { reduced, kept } = built.reduced as ReductionReport;
  return { bytes: reduced ? built.bytes : bytes, reduced, kept };
}

/** Those of a received print, to the resolution that its profile asks for. */
export const resampleImages = (bytes: Uint8Array, dpi: number, quality: number, codec: ImageCodec) =>
  downsampleFile(bytes, { dpi, quality }, codec);

import type { DownsampledFile } from '../../../core/build/finished/downsampleFile';
import type { DownsampleOptions } from '../../../core/reduction/reduction';
import { orderFromWorker } from './buildInWorker';

/** Lowers the resolution of the pictures of a finished file, which stays as protected as it is. */
export const downsampleImages = (
  bytes: Uint8Array,
  options: DownsampleOptions,
  password?: string,
  onProgress?: (index: number, total: number) => void,
): Promise<DownsampledFile> =>
  orderFromWorker([['file', bytes]], { type: 'downsample', options, password }, { onProgress });

import type { MozJPEGModule } from '@jsquash/jpeg/codec/enc/mozjpeg_enc.js';
import type { RasterImage } from './rasterImage';

let encoderAddress: string | undefined;
/** For pages and their workers: where the encoder's own file is. Node.js finds it by itself. */
export function setGrayJpegEncoder(address: string) {
  encoderAddress = address;
}

let library: Promise<MozJPEGModule> | undefined;
async function startLibrary() {
  const { default: createMozJpeg } = await import('@jsquash/jpeg/codec/enc/mozjpeg_enc.js');
  const address = encoderAddress;
  return createMozJpeg({ noInitialRun: true, ...(address && { locateFile: () => address }) });
}

/** A JPEG file with one component, which browsers don't write. Of opaque pixels; `quality` goes up to 1. */
export async function encodeGrayJpeg(
  { pixels, width, height }: RasterImage,
  quality: number,
): Promise<Uint8Array<ArrayBuffer>> {
  library ??= startLibrary();
  const { encode } = await library.catch(error => {
    library = undefined;
    throw error;
  });
  return new Uint8Array(encode(pixels, width, height, { ...OPTIONS, quality: Math.round(100 * quality) }));
}

const OPTIONS = {
  /** Takes a tenth of the time. */
  baseline: true,
  arithmetic: false,
  progressive: false,
  optimize_coding: true,
  smoothing: 0,
  color_space: 1,
  /** Those of the standard, as browsers use them. */
  quant_table: 0,
  trellis_multipass: false,
  trellis_opt_zero: false,
  trellis_opt_table: false,
  trellis_loops: 1,
  auto_subsample: false,
  chroma_subsample: 1,
  separate_chroma_quality: false,
  chroma_quality: 0,
};

import type { MozJPEGModule } from '@jsquash/jpeg/codec/enc/mozjpeg_enc.js';
import type { RasterImage } from '../pictures/rasterImage';

let encoderAddress: string | undefined;
/** Where the encoder's own file is, as an address that can be fetched. To be called first. */
export function setJpegEncoder(address: string) {
  encoderAddress = address;
}

let library: Promise<MozJPEGModule> | undefined;
async function startLibrary() {
  const { default: createMozJpeg } = await import('@jsquash/jpeg/codec/enc/mozjpeg_enc.js');
  return createMozJpeg({ noInitialRun: true, locateFile: () => encoderAddress });
}

/**
 * A JPEG file a seventh smaller than that of a browser, and with one component if asked. Of opaque pixels; `quality` goes
 * up to 1.
 */
export async function encodeSmallJpeg(
  { pixels, width, height }: RasterImage,
  quality: number,
  components: 1 | 3,
): Promise<Uint8Array<ArrayBuffer>> {
  library ??= startLibrary();
  const { encode } = await library.catch(error => {
    library = undefined;
    throw error;
  });
  const options = { ...OPTIONS, quality: Math.round(100 * quality), color_space: components };
  return new Uint8Array(encode(pixels, width, height, options));
}

const OPTIONS = {
  /** Progressive files would be a little smaller still, and take twice the time. */
  baseline: true,
  progressive: false,
  arithmetic: false,
  optimize_coding: true,
  smoothing: 0,
  /** The tables of the standard, as browsers have them. */
  quant_table: 0,
  trellis_multipass: false,
  trellis_opt_zero: false,
  trellis_opt_table: false,
  trellis_loops: 1,
  auto_subsample: false,
  chroma_subsample: 2,
  separate_chroma_quality: false,
  chroma_quality: 0,
};

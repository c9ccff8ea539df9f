/// <reference path="./openjpeg.d.ts" />
import type { OpenJpeg } from '@cornerstonejs/codec-openjpeg/wasmjs';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';

export const RATIO_MIN = 2;
export const RATIO_MAX = 200;

const MOST_LEVELS = 5;

let encoderAddress: string | undefined;
/** For pages and their workers: where the encoder's own file is. Node.js finds it by itself. */
export function setJpxEncoder(address: string) {
  encoderAddress = address;
}

let library: Promise<OpenJpeg> | undefined;
async function startLibrary() {
  const { default: createOpenJpeg } = await import('@cornerstonejs/codec-openjpeg/wasmjs');
  const address = encoderAddress;
  return createOpenJpeg({ ...(address && { locateFile: () => address }), print() {}, printErr() {} });
}

/**
 * The JPEG 2000 codestream of samples of 8 bits: 3 components are red, green and blue, 1 is grey. Nothing is lost unless a
 * `ratio` above 1 tells by how much it is to be smaller.
 */
export async function encodeJpx(
  pixels: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
  components: number,
  ratio?: number,
): Promise<Uint8Array<ArrayBuffer>> {
  library ??= startLibrary();
  const { J2KEncoder } = await library.catch(error => {
    library = undefined;
    throw error;
  });
  const encoder = new J2KEncoder();
  try {
    const samples = encoder.getDecodedBuffer({
      width,
      height,
      bitsPerSample: 8,
      componentCount: components,
      isSigned: false,
      isUsingColorTransform: components === 3,
    });
    samples.set(pixels.subarray(0, width * height * components));
    encoder.setDecompositions(clamp(Math.floor(Math.log2(Math.min(width, height))) - 1, 0, MOST_LEVELS));
    if (ratio && Number.isFinite(ratio) && ratio > 1) {
      // Setting the number of layers forgets their ratios.
      encoder.setQuality(false, 1);
      encoder.setCompressionRatio(0, clamp(ratio, RATIO_MIN, RATIO_MAX));
    } else encoder.setQuality(true, 0);
    encoder.encode();
    return new Uint8Array(encoder.getEncodedBuffer());
  } catch (cause) {
    // The library throws numbers.
    throw new Error(t('Conversion impossible'), { cause });
  } finally {
    encoder.delete();
  }
}

/*
 * Checks how chosen picture files become something a PDF can hold: kept byte for byte, or redrawn
 * and encoded anew. Decoding and canvas are replaced by stubs, so the tests see sizes, formats and
 * the way taken, but no real pixels. The sample files are built here from a few bytes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { pngFile } from '../../../core/pdf/pngFile';
import { latin1, latin1Bytes } from '../../../core/pdf/strings';
import { pickImageFile, readImageFile } from './imageFiles';

/**
 * 3 × 2 pixels of 3 bytes each make the 18 bytes.
 */
const png = pngFile(3, 2, { bytes: new Uint8Array(18), count: 3 });
/**
 * A JPEG frame header with height 0x14 and width 0x28: the 40 × 20 expected of the JPEG that
 * stays.
 */
const frame = '\xff\xc0\0\x11\x08\0\x14\0\x28\x03aaaaaaaaa';
/**
 * `orientation` is one character whose code is the value of the tag; 6 stands for a quarter turn.
 */
const exif = (orientation: string) =>
  `\xff\xe1\0\x22Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0${orientation}\0\0\0\0\0\0`;
const jpeg = (head = '') => latin1Bytes(`\xff\xd8${head}${frame}\xff\xda\0\x08pixels`);

/** What the browser makes of a picture, without its pixels. */
function browser(decode: () => Promise<object>) {
  vi.stubGlobal('createImageBitmap', decode);
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      constructor(
        readonly width: number,
        readonly height: number,
      ) {}
      getContext = () => ({ drawImage() {} });
      /**
       * The blob's text names the type asked for, so the expected base64 shows which encoding was
       * chosen.
       */
      convertToBlob = async ({ type }: BlobPropertyBag) => new Blob([`as ${type}`]);
    },
  );
}
afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['a PNG stays', png, { format: 'png', width: 3, height: 2, base64: btoa(latin1(png)) }],
  ['a JPEG stays', jpeg(), { format: 'jpg', width: 40, height: 20, base64: btoa(latin1(jpeg())) }],
  [
    'a photograph is turned upright',
    jpeg(exif('\x06')),
    { format: 'jpg', width: 20, height: 40, base64: btoa('as image/jpeg') },
  ],
  [
    'all else becomes a PNG',
    latin1Bytes('BM…'),
    { format: 'png', width: 20, height: 40, base64: btoa('as image/png') },
  ],
])('%s, whatever its name', async (_case, bytes, expected) => {
  // The bitmap is 20 × 40, unlike the samples' own sizes: a result of that size has been redrawn.
  browser(async () => ({ width: 20, height: 40, close() {} }));
  // The name says GIF in every case, so a format taken from it would fail the test.
  const file = await pickImageFile({ pickImages: async () => [{ name: 'logo.gif', bytes }] }, 'Logo');
  expect(file && (await readImageFile(file))).toEqual(expected);
});

test('what is no picture is refused with a sentence', async () => {
  // Thirty bytes are just the beginning of the PNG, so it goes on to the browser. Its error must
  // give way to the sentence for the user.
  browser(async () => Promise.reject(new Error('The source image could not be decoded.')));
  await expect(readImageFile({ bytes: png.subarray(0, 30) })).rejects.toThrow('Image illisible : PNG');
});

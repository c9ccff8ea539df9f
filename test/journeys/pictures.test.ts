/*
 * Feeds small pictures, built here or kept as base64, to the picture functions of the page and
 * checks what comes out. The conversions run in the browser through window.probe, while the
 * resulting PDFs are read outside it with blackQuarters, which tells a page's size and which of
 * its quarters are black. Because a source has a single black quarter, a wrong turn, a mirrored
 * side or a lost stretch shows in that short text.
 */
import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { joinPng, uint32 } from '../../src/core/pdf/joinPng';
import { latin1Bytes } from '../../src/core/pdf/strings';
import { joinBytes } from '../../src/shared/joinBytes';
import { blackQuarters, photograph } from '../fixtures/photograph';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

const base64 = (text: string) => new Uint8Array(Buffer.from(text, 'base64'));
// Of 16 × 8 pixels, whose upper left quarter is black.
const WEBP = 'UklGRjAAAABXRUJQVlA4ICQAAACwAQCdASoQAAgAAsBMJaQAAum2pdsAAP77bMv1xj/4gLQAAAA=';
/** Of 204 × 98 pixels per inch. */
const FAX =
  'SUkqABAAAAAmov/j4AIAIBAAAAEDAAEAAAAQAAAAAQEDAAEAAAAIAAAAAgEDAAEAAAABAAAAAwEDAAEAAAAEAAAABgEDAAEAAAAAAAAACgEDAAEAAAABAAAAEQEEAAEAAAAIAAAAEgEDAAEAAAABAAAAFQEDAAEAAAABAAAAFgEDAAEAAAAIAAAAFwEEAAEAAAAIAAAAGgEFAAEAAADWAAAAGwEFAAEAAADeAAAAHAEDAAEAAAABAAAAKAEDAAEAAAACAAAAKQEDAAIAAAAAAAEAAAAAAMwAAAABAAAAYgAAAAEAAAA=';

test('pictures of all kinds become pages, whatever their names, and one that is none is named', async () => {
  const { page } = await open(numberedPages(1));
  const make = (...files: [name: string, bytes: Uint8Array][]) =>
    page.evaluate(async files => {
      const { imageFilesToPdf } = await window.probe.images();
      const named = files.map(([name, bytes]) => ({ name, bytes }));
      // A failure is returned as its message instead of rejecting, so that evaluate hands back
      // both outcomes as plain values.
      return imageFilesToPdf(named, 'image').then(
        pdf => pdf,
        error => String(error.message),
      );
    }, files);

  // The second file holds WebP bytes under a .png name. The photograph, which lies 16 × 8 when
  // made with 1, stands upright when made with 6, its black quarter at the right. The fax has
  // finer columns than rows, so its height is stretched by 204 / 98, about 2.08.
  const pdf = await make(['photo.jpg', photograph(6)], ['logo.png', base64(WEBP)], ['fax.tif', base64(FAX)]);
  expect([1, 2, 3].map(number => blackQuarters(pdf as Uint8Array, number))).toEqual([
    '8 x 16: .x ..',
    '16 x 8: x. ..',
    '16 x 17: x. ..',
  ]);
  expect(await make(['photo.jpg', photograph(1)], ['notes.jpg', latin1Bytes('Bonjour')])).toBe(
    '« notes.jpg » : Image illisible : PNG, JPEG, TIFF, BMP, GIF ou WebP.',
  );
});

test('an effect changes a picture, and a fax keeps its shape as a PNG', async () => {
  const { page } = await open(numberedPages(1));
  const pdf = await page.evaluate(
    async ([photo, fax]) => {
      const { imageFilesToPdf, imageToPng, withEffect } = await window.probe.images();
      const inverted = await withEffect({ format: 'png', bytes: photo }, 'invert');
      const pngs = [inverted.bytes, await imageToPng({ name: 'fax.tif', bytes: fax })];
      return imageFilesToPdf(
        pngs.map(bytes => ({ name: '', bytes })),
        'image',
      );
    },
    [photograph(3), base64(FAX)] as const,
  );
  // Inverting blackens the three white quarters and clears the black one, which is at the lower
  // right in this photograph.
  expect([blackQuarters(pdf), blackQuarters(pdf, 2)]).toEqual(['16 x 8: xx x.', '16 x 17: x. ..']);
});

/** Of 16 × 8 pixels at 300 an inch, whose upper left quarter has this colour. The lowest row comes first. */
function bitmap(color: number[]) {
  // Pixels count from the bottom left, so 64 and up are the upper four rows of 16. A row takes 16
  // × 3 = 48 bytes, a multiple of four, and so needs none of the padding that the format otherwise
  // asks for. Colours are stored as blue, green, red.
  const rows = Array.from({ length: 8 * 16 }, (_, at) => (at >= 64 && at % 16 < 8 ? color : [255, 255, 255]));
  const header = new DataView(new ArrayBuffer(54));
  header.setUint16(0, 0x424d);
  // Keys are byte offsets, values little-endian numbers. The file has 54 bytes of header and 16 ×
  // 8 × 3 = 384 of pixels, 438 together, and 11,811 pixels a metre are 300 an inch.
  const numbers = { 2: 438, 10: 54, 14: 40, 18: 16, 22: 8, 38: 11_811, 42: 11_811 };
  for (const [at, value] of Object.entries(numbers)) header.setUint32(Number(at), value, true);
  header.setUint16(26, 1, true);
  header.setUint16(28, 24, true);
  return joinBytes([new Uint8Array(header.buffer), Uint8Array.from(rows.flat())]);
}

test('scans become small files that tell how large the paper was', async () => {
  const { page } = await open(numberedPages(1));
  const [pdf, starts, failure] = await page.evaluate(
    async files => {
      const { imageFilesToPdf, smallScans } = await window.probe.images();
      const small = (bytes: Uint8Array) => smallScans({ name: '', bytes });
      const scans = (await Promise.all(files.map(small))).flat();
      const failure = await small(new Uint8Array(9)).catch(error => String(error.message));
      const named = scans.map(bytes => ({ name: '', bytes }));
      return [await imageFilesToPdf(named, 'scan'), scans.map(([first]) => first), failure] as const;
    },
    [bitmap([0, 0, 0]), bitmap([60, 20, 0]), base64(FAX), photograph(1)],
  );
  // PNG files start with 0x89 and JPEG files with 0xff: the black bitmap and the fax become PNG,
  // the coloured bitmap and the photograph JPEG.
  expect(starts).toEqual([0x89, 0xff, 0x89, 0xff]);
  // At 150 pixels an inch.
  const pages = [1, 2, 3, 4].map(number => blackQuarters(pdf, number));
  // From 300 an inch, 16 × 8 pixels halve to 8 × 4. The fax gets 16 / 204 × 150 = 11.76, so 12
  // across.
  expect(pages).toEqual(['8 x 4: x. ..', '8 x 4: x. ..', '12 x 13: x. ..', '16 x 8: x. ..']);
  expect(failure).toMatch(/^Image illisible/);
});

test('files are pictured as small as they are shown, and one with too many pixels is not unpacked', async () => {
  const { page } = await open(numberedPages(1));
  // Announces 15,000 × 15,000 pixels of one bit, though the data holds just nine zero bytes.
  // Unpacked at four bytes a pixel, such a picture would take 900 million bytes.
  const header = joinBytes([uint32(15_000, 15_000), new Uint8Array([1, 0, 0, 0, 0])]);
  const huge = joinPng({ IHDR: header, IDAT: zlibSync(new Uint8Array(9)) });
  const pictures = await page.evaluate(
    async ([pdf, photo, huge]) => {
      const { renderPdfPage, shrinkPicture } = await window.probe.filePictures();
      const { signal } = new AbortController();
      const sizeOf = async (image: Blob) => {
        const { width, height } = await createImageBitmap(image);
        return `${width} x ${height}`;
      };
      // Asking for page 9 of two yields the last one, whose /Rotate 90 makes the picture lie on
      // its side, 160 × 120.
      const last = await renderPdfPage(pdf, 9, 160, signal);
      return [
        last.pageCount,
        await sizeOf(last.image),
        await sizeOf(await shrinkPicture(photo, 'image/jpeg', 8, signal)),
        await shrinkPicture(huge, 'image/png', 160, signal).catch(error => error.message),
      ];
    },
    [numberedPages(2, { P2: '/Rotate 90' }), photograph(6), huge] as const,
  );
  expect(pictures).toEqual([2, '160 x 120', '4 x 8', expect.stringContaining('trop volumineux')]);
});

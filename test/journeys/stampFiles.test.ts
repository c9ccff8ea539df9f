/*
 * Files of several kinds are handed to `stampFromFile` in the viewer page, and each result is
 * boiled down to one line of text that stands beside the file in the table. A line gives the
 * label, the format, the size in pixels and the size of the stamp, or else the sentence of the
 * error. The second test goes the other way: it exports a text stamp as a picture and as a PDF,
 * and reads the PDF back in.
 */
import { expect, test } from 'vitest';
import { pngFile } from '../../src/core/pdf/pngFile';
import { latin1Bytes } from '../../src/core/pdf/strings';
import { handmade } from '../fixtures/handmade';
import { photograph } from '../fixtures/photograph';
import { protectedByQpdf } from '../pdfReaders';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

// Of 16 × 8 pixels.
const WEBP = 'UklGRjAAAABXRUJQVlA4ICQAAACwAQCdASoQAAgAAsBMJaQAAum2pdsAAP77bMv1xj/4gLQAAAA=';
/**
 * One byte for each pixel, all of them zero.
 */
const png = (width: number, height: number) =>
  pngFile(width, height, { bytes: new Uint8Array(width * height), count: 1 });
/**
 * A document of one page: `drawn` holds its drawing operators and `page` what is added to the
 * page's own entries.
 */
const pdf = (drawn: string, page = '') => handmade('A', { A: page, Atext: `<<>> stream ${drawn}` });
/** On A4, 120 × 40 points from 200, 400 on, with white beside it. */
const SIGNATURE = pdf('1 g 0 0 595 842 re f 0 0 1 rg 200 400 120 40 re f', '/MediaBox[0 0 595 842]');

// What is kept of it in pixels, and how large it is in points.
const files = (): [name: string, bytes: Uint8Array, stamp: string][] => [
  ['logo.PNG', png(1600, 10), 'logo png 1600x10 1600x10'],
  ['logo.png', png(1601, 20), 'logo png 1600x20 1601x20'],
  ['webp.png', Buffer.from(WEBP, 'base64'), 'webp png 16x8 16x8'],
  ['.jpg', photograph(6), 'Tampon jpg 8x16 8x16'],
  ['signature.pdf', SIGNATURE, 'signature png 368x128 122.7x42.7'],
  ['tournée.dat.pdf', pdf('0 g 0 0 30 10 re f', '/Rotate 90'), 'tournée.dat png 34x94 11.3x31.3'],
  ['vide.pdf', pdf('1 g 9 9 99 99 re f'), '« vide.pdf » : la première page du PDF est vide.'],
  [
    'secret.pdf',
    protectedByQpdf(SIGNATURE, 'x', ['256']),
    '« secret.pdf » : PDF illisible ou protégé par un mot de passe.',
  ],
  ['coupé.pdf', latin1Bytes('%PDF-1.7\n1 0 obj'), '« coupé.pdf » : PDF illisible ou protégé par un mot de passe.'],
  ['coupé.png', png(9, 9).subarray(0, 40), '« coupé.png » : image illisible.'],
  ['notes.txt', latin1Bytes('Bonjour'), '« notes.txt » : format non pris en charge (PNG, JPEG ou PDF).'],
];

test('the bytes of a file make a stamp, as large as what it draws, or a sentence', async () => {
  const { page } = await open(numberedPages(1));
  // PDF stamps come out at 3 pixels to the point with up to 4 pixels around the drawing. The
  // signature is 120 × 40 points, so 360 + 8 by 120 + 8 pixels, and 368 / 3 gives 122.7. The
  // turned page has its 30 × 10 mark in a corner, with room on two sides only: 30 + 4 by 90 + 4. A
  // picture 1601 wide is cut down to 1600 pixels but keeps its size as a stamp.
  const given = files();
  const made = await page.evaluate(
    async files => {
      const { stampFromFile } = await window.probe.stampFiles();
      const size = ({ width, height }: { width: number; height: number }) =>
        [width, height].map(side => Math.round(side * 10) / 10).join('x');
      // The second function of `then` turns a refusal into its sentence, so one unreadable file
      // does not make `Promise.all` reject for the others. The order of the results stays that of
      // the files.
      return Promise.all(
        files.map(([name, bytes]) =>
          stampFromFile(name, bytes).then(
            async ({ label, image }) => {
              if (!image) return '';
              const data = Uint8Array.from(atob(image.base64), letter => letter.charCodeAt(0));
              return `${label} ${image.format} ${size(await createImageBitmap(new Blob([data])))} ${size(image)}`;
            },
            error => String(error.message),
          ),
        ),
      );
    },
    given.map(([name, bytes]) => [name, new Uint8Array(bytes)] as const),
  );
  expect(made).toEqual(given.map(([, , stamp]) => stamp));
});

test('a text stamp is exported with no ground behind it, and its PDF comes in again as large as it was', async () => {
  const { page } = await open(numberedPages(1));
  const [pdf, picture, pixels, back] = await page.evaluate(async () => {
    const { stampExportFile, stampFromFile } = await window.probe.stampFiles();
    const stamp = { id: 'a', label: 'VU', color: [1, 0, 0] as const };
    const [pdf, picture] = [await stampExportFile(stamp, 'pdf'), await stampExportFile(stamp, 'image')];
    const bitmap = await createImageBitmap(new Blob([new Uint8Array(picture.bytes)]));
    const pen = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d');
    pen?.drawImage(bitmap, 0, 0);
    const { image } = await stampFromFile(pdf.name, pdf.bytes);
    return [
      pdf.name,
      `${picture.name} ${bitmap.width}x${bitmap.height}`,
      [15, 5].map(y => pen?.getImageData(60, y, 1, 1).data.join()),
      [image?.width, image?.height].map(side => Math.round(side ?? 0)),
    ];
  });
  // The point at 60, 15 is clear and the one at 60, 5 is full red, so the ground is see-through
  // and the drawing is not. The picture of 136 × 96 has 3 pixels to the point, which fits the 45 ×
  // 32 points that come back from the PDF.
  expect([pdf, picture, pixels, back]).toEqual(['VU.pdf', 'VU.png 136x96', ['0,0,0,0', '255,0,0,255'], [45, 32]]);
});

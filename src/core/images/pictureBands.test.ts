import { JpegImage } from 'pdfjs-dist/legacy/image_decoders/pdf.image_decoders.min.mjs';
import { expect, test } from 'vitest';
import { joinBytes } from '../../shared/joinBytes';
import { readPng } from '../pictures/readPng';
import { codeJpegRows, JPEG_END, jpegHead } from './encodeJpeg';
import { codePngRows, codeWholePng, pngFile, wholePngFile } from './encodePng';
import type { PictureBand } from './pictureBand';
import { codeTiffStrip, joinTiff, tiffPage } from './tiff/encodeTiff';
import { decodeTiff, tiffImages } from './tiff/tiff';

const [width, height, rows] = [45, 50, 16];
const rgba = new Uint8Array(4 * width * height);
for (let at = 0; at < rgba.length; at += 4) {
  const [x, y] = [(at / 4) % width, Math.floor(at / 4 / width)];
  rgba.set(y > 40 ? [255, 255, 255, 255] : [5 * x, 4 * y, 200 - 3 * x, 255], at);
}
const rgb = rgba.filter((_, at) => at % 4 < 3);
const bands = [0, rows, 2 * rows, 3 * rows].map((top): PictureBand => {
  const band = { width, height, top, rows: Math.min(rows, height - top) };
  return { ...band, rgba: rgba.slice(4 * width * top, 4 * width * (top + band.rows)) };
});

test.each([false, true])('bands become one PNG file, interlaced %s', async interlace => {
  for (const filter of ['adaptive', 'none', 'paeth'] as const) {
    const options = { mode: 'color', level: 6, filter, interlace } as const;
    const [first, second, ...rest] = bands as [PictureBand, PictureBand, ...PictureBand[]];
    const coded = [codePngRows([first, second], options), codePngRows(rest, options)];
    const read = await readPng(joinBytes(pngFile({ width, height }, options, coded)));
    expect([...(read as unknown as { image: { rgbChannel: Uint8Array } }).image.rgbChannel]).toEqual([...rgb]);
  }
});

test('a whole PNG file is compressed by the browser', async () => {
  const options = { mode: 'color', level: 6, filter: 'adaptive', interlace: false } as const;
  const size = { width, height };
  const read = await readPng(joinBytes(wholePngFile(size, options, await codeWholePng(bands, options))));
  expect([...(read as unknown as { image: { rgbChannel: Uint8Array } }).image.rgbChannel]).toEqual([...rgb]);
});

test.each(['none', 'lzw', 'packbits'] as const)('bands become strips of a TIFF page, %s', async compression => {
  const options = { mode: 'color', dpi: 300, compression } as const;
  const strips = bands.map(band => {
    const data = codeTiffStrip([band], band.rows, options);
    return { data, length: data.length };
  });
  const [image] = tiffImages(joinTiff([tiffPage({ width, height, rows, strips }, options)]));
  expect([...(await decodeTiff(image as NonNullable<typeof image>)).pixels]).toEqual([...rgba]);
});

test('bands become one JPEG file', () => {
  const coded = bands.map(band => codeJpegRows(band, 0.95));
  const image = new JpegImage();
  image.parse(joinBytes([jpegHead(width, height, 0.95), ...coded, JPEG_END]));
  const seen = image.getData({ width, height, isSourcePDF: false });
  expect(seen.length).toBe(rgb.length);
  expect(Math.max(...rgb.map((value, at) => Math.abs(value - (seen[at] as number))))).toBeLessThan(12);
});

import { expect, test } from 'vitest';
import { codecInNode } from '../../../../test/codecInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { encodeSmallJpeg } from '../../images/encodeSmallJpeg';
import { latin1 } from '../../pdf/strings';
import { jpxRatio } from '../../reduction/images/presets';
import { toRgba } from '../../reduction/images/samples';
import type { DownsampleOptions } from '../../reduction/reduction';
import { downsampleFile } from './downsampleFile';

const SIDE = 300;
const samples = (components: 1 | 3 | 4, valueAt: (x: number, y: number, part: number) => number) =>
  Uint8Array.from({ length: SIDE * SIDE * components }, (_, at) => {
    const pixel = Math.floor(at / components);
    return valueAt(pixel % SIDE, Math.floor(pixel / SIDE), at % components);
  });
const soft = (components: 1 | 3 | 4) =>
  samples(
    components,
    (x, y, part) => 128 + 60 * Math.sin(x / 9 + part) + 60 * Math.cos(y / 7) + ((x * 7 + y * 13) % 5),
  );
const sharp = (components: 1 | 3) => samples(components, (x, y, part) => ((x >> 4) + (y >> 4) + part) % 2 && 255);

const SIZE = `/Subtype/Image/Width ${SIDE}/Height ${SIDE}/BitsPerComponent 8`;
const raw = (space: string, data: Uint8Array, more = '') =>
  `<<${SIZE}/ColorSpace/${space}${more}>> stream ${latin1(data)}`;
const jpeg = (space: string, data: string, more = '') =>
  `<<${SIZE}/ColorSpace/${space}/Filter/DCTDecode${more}>> stream ${data}`;
const grayJpeg = latin1(await encodeSmallJpeg(toRgba(soft(1), 1, { width: SIDE, height: SIDE }), 0.95, 1));

/** As programs store it that write all their data as text. */
const writtenJpeg = `<<${SIZE}/ColorSpace/DeviceGray/Filter[/ASCIIHexDecode/DCTDecode]>> stream ${Buffer.from(grayJpeg, 'latin1').toString('hex')}>`;

/** Each over an inch. */
function pageOf(images: Record<string, string>) {
  const names = Object.keys(images);
  const drawn = names.map((name, at) => `q 72 0 0 72 ${72 * at} 0 cm /${name} Do Q`).join(' ');
  const resources = `<</XObject<<${names.map(name => `/${name} @${name}`).join('')}>>>>`;
  return handmade('A', {
    mask: raw('DeviceGray', soft(1)),
    layer: '<</Type/OCG/Name(Plan)>>',
    ...images,
    Atext: `<<>> stream ${drawn}`,
    resources,
    catalog: '/OCProperties<</OCGs[@layer]/D<<>>>>',
  });
}

const imagesIn = (file: Uint8Array, password?: string) => pdfReaders(file, password).images();

test('each picture stays what it is, at half its resolution', async () => {
  const file = pageOf({
    photograph: raw('DeviceRGB', soft(3), '/SMask @mask/OC @layer'),
    drawing: raw('DeviceRGB', sharp(3)),
    greyPhotograph: raw('DeviceGray', soft(1)),
    greyDrawing: raw('DeviceGray', sharp(1)),
    grey: writtenJpeg,
  });
  const progress: string[] = [];
  const settings = { dpi: 150, quality: 0.8 };
  const reduced = await downsampleFile(file, settings, codecInNode, '', (done, all) => progress.push(`${done}/${all}`));
  expect(reduced).toMatchObject({ reduced: 5, kept: 0 });
  expect(imagesIn(reduced.bytes)).toEqual([
    'image 150 rgb jpeg',
    'smask 150 gray image',
    'image 150 rgb image',
    'image 150 gray jpeg',
    'image 150 gray image',
    'image 150 gray jpeg',
  ]);
  expect(progress.at(-1)).toMatch(/\/5$/);

  const [before, after] = [pdfReaders(file), pdfReaders(reduced.bytes)];
  expect(after.everything()).toMatch(/\/OC \d+ 0 R/);
  const [old, now] = [before.picture(1).greys, after.picture(1).greys];
  const change = old.reduce((sum, grey, at) => sum + Math.abs(grey - (now[at] ?? 0)), 0) / old.length;
  expect(change).toBeLessThan(2);

  const again = await downsampleFile(reduced.bytes, { ...settings, above: 150 }, codecInNode);
  expect(again).toEqual({ bytes: reduced.bytes, reduced: 0, kept: 0 });
});

test('a picture for print shops keeps its inks, and their tone', async () => {
  const inverted = '/Decode[1 0 1 0 1 0 1 0]';
  const file = pageOf({ photograph: raw('DeviceCMYK', soft(4), inverted), drawn: raw('DeviceCMYK', soft(4)) });
  const halved = await downsampleFile(file, { dpi: 150, quality: 0.9 }, codecInNode);
  const again = await downsampleFile(halved.bytes, { dpi: 75, quality: 0.9 }, codecInNode);
  expect([halved.reduced, again.reduced]).toEqual([2, 2]);
  expect(imagesIn(halved.bytes)).toEqual(Array(2).fill('image 150 cmyk jpeg'));
  expect(imagesIn(again.bytes)).toEqual(Array(2).fill('image 75 cmyk jpeg'));

  const [old, ...now] = [file, halved.bytes, again.bytes].map(bytes => pdfReaders(bytes).picture(1).greys);
  for (const greys of now) {
    const change = greys.reduce((sum, grey, at) => sum + Math.abs(grey - (old?.[at] ?? 0)), 0) / greys.length;
    expect(change).toBeLessThan(3);
  }
});

test('damaged pictures, and those that would become larger, are kept', async () => {
  const file = pageOf({
    short: raw('DeviceRGB', soft(3).subarray(1)),
    broken: jpeg('DeviceGray', `${grayJpeg.slice(0, 700)}${'\xff\xd9'.repeat(400)}`),
    tiny: jpeg('DeviceGray', latin1(await encodeSmallJpeg(toRgba(soft(1), 1, { width: SIDE, height: SIDE }), 0.01, 1))),
    grey: jpeg('DeviceGray', grayJpeg),
  });
  const { bytes, ...counts } = await downsampleFile(file, { dpi: 150, quality: 1 }, codecInNode);
  expect(counts).toEqual({ reduced: 1, kept: 3 });
  expect(imagesIn(bytes).map(line => line.split(' ')[1])).toEqual(['300', '300', '300', '150']);
});

test.each<[what: string, options: Partial<DownsampleOptions>, images: string[]]>([
  ['grey ones alone', { color: false }, ['image 300 rgb image', 'image 150 gray jpeg']],
  ['coloured ones alone', { gray: null }, ['image 150 rgb jpeg', 'image 300 gray jpeg']],
  ['grey ones further', { gray: { dpi: 75, quality: 0.5 } }, ['image 150 rgb jpeg', 'image 75 gray jpeg']],
  ['to JPEG 2000', { compression: 'jpxlossy' }, ['image 150 rgb jpx', 'image 150 gray jpx']],
  ['without a loss', { compression: 'zip', gray: null }, ['image 150 rgb image', 'image 300 gray jpeg']],
])('a protected file is reduced: %s', async (_, options, images) => {
  const plain = pageOf({ photograph: raw('DeviceRGB', soft(3)), grey: jpeg('DeviceGray', grayJpeg) });
  const file = protectedByQpdf(plain, 'user', ['256']);
  const { bytes } = await downsampleFile(file, { dpi: 150, quality: 0.8, ...options }, codecInNode, 'user');
  expect(imagesIn(bytes, 'user')).toEqual(images);
});

test('the better a picture is to be, the less it is compressed', () => {
  expect([1, 0.8, 0.75, 0.5, 0.3, 0.1, 0, NaN].map(jpxRatio)).toEqual([4, 8.2, 9.8, 23.9, 48.9, 100, 100, 9.8]);
});

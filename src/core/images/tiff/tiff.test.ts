import { expect, test } from 'vitest';
import { letters } from '../../../../test/fixtures/letters';
import { joinBytes } from '../../../shared/joinBytes';
import { fromHex } from '../../pdf/strings';
import { unpackJpeg } from '../../pictures/engineDecoders';
import { decodeTiff, packTiff, tiffImages } from './tiff';

interface Image {
  /** Numbers by their tags. */
  tags: Record<number, number[]>;
  strips: ArrayLike<number>[];
  tables?: Uint8Array;
}

const [SHORT_AT, STRIPS, LENGTHS, TABLES] = [8, 273, 279, 347];

/** Big-endian, with all values as 32-bit numbers. */
function tiffFile(images: readonly Image[]) {
  const long = (...values: number[]) => {
    const view = new DataView(new ArrayBuffer(4 * values.length));
    for (const [at, value] of values.entries()) view.setUint32(4 * at, value);
    return new Uint8Array(view.buffer);
  };
  const word = (...values: number[]) => new Uint8Array(values.flatMap(value => [value >> 8, value & 255]));
  let body = new Uint8Array();
  const add = (...parts: Uint8Array[]) => {
    const at = SHORT_AT + body.length;
    body = joinBytes([body, ...parts]);
    return at;
  };
  const ends: number[] = [];
  const starts = images.map(({ tags, strips, tables }) => {
    const offsets = strips.map(strip => add(Uint8Array.from(strip)));
    const values = { [STRIPS]: offsets, [LENGTHS]: strips.map(strip => strip.length), ...tags };
    const entries = Object.entries(values).map(([tag, numbers]) =>
      joinBytes([
        word(Number(tag), 4),
        long(numbers.length, numbers.length > 1 ? add(long(...numbers)) : (numbers[0] ?? 0)),
      ]),
    );
    if (tables) entries.push(joinBytes([word(TABLES, 7), long(tables.length, add(tables))]));
    const start = add(word(entries.length), ...entries);
    ends.push(add(long(0)));
    return start;
  });
  const file = joinBytes([new Uint8Array([0x4d, 0x4d, 0, 42]), long(starts[0] ?? 0), body]);
  for (const [index, end] of ends.entries()) file.set(long(starts[index + 1] ?? 0), end);
  return file;
}

/** 2 × 2 pixels of 8 bits, uncompressed. */
const small = (colors: number, samples: number, tags: Record<number, number[]>, ...strips: number[][]): Image => ({
  tags: { 256: [2], 257: [2], 258: [8], 262: [colors], 277: [samples], ...tags },
  strips,
});
const palette = [255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255].map(value => 257 * value);

test.each<[string, Image, string]>([
  ['planes that lie apart', small(2, 3, { 284: [2] }, [255, 0, 0, 0], [0, 255, 0, 0], [0, 0, 255, 0]), 'rg bk'],
  [
    'colour shared by four pixels',
    small(6, 3, {}, [76, 76, 76, 76, 85, 255]),
    '(254,0,0,255)(254,0,0,255) (254,0,0,255)(254,0,0,255)',
  ],
  ['a palette of four', small(3, 1, { 258: [2], 320: palette }, [0b00010000, 0b10110000]), 'rg bw'],
  ['inks', small(5, 4, { 278: [1] }, [0, 255, 255, 0, 0, 0, 0, 0], [0, 0, 0, 255, 255, 255, 0, 0]), 'rw kb'],
  ['16 bits', small(1, 1, { 258: [16] }, [255, 255, 0, 0, 0, 1, 255, 128]), 'wk kw'],
  ['differences, in LZW data', small(1, 1, { 259: [5], 317: [2] }, [0x80, 0x3f, 0xc0, 0x10, 0x38, 0x08]), 'ww kk'],
  [
    'tiles that reach beyond the image',
    small(0, 1, { 322: [1], 323: [3], 324: [8, 11], 325: [3, 3] }, [0, 255, 9], [255, 0, 9]),
    'wk kw',
  ],
])('%s', async (_, image, expected) => {
  const [first] = tiffImages(tiffFile([image]));
  expect(first && letters(await decodeTiff(first))).toBe(expected);
});

/** A fax of 40 × 8 pixels: a frame with a word in it. */
const FAX = fromHex('26a0d93d9872639acf3d11d826479223868fd824bfed33791d11d11d11d11d11e888888888883b26a0d8002002');
const fax = (tags: Record<number, number[]>, ...strips: ArrayLike<number>[]): Image => ({
  tags: { 256: [40], 257: [8], 258: [1], 259: [4], 262: [0], ...tags },
  strips,
});
const pack = async (image: Image) => {
  const [first] = tiffImages(tiffFile([image]));
  return first && packTiff(first);
};

test('a PDF gets black and white as fax data, or as bits where that is too large', async () => {
  const asItIs = { format: 'fax', bytes: FAX, parameters: { K: -1, BlackIs1: false } };
  expect(await pack(fax({}, FAX))).toEqual(asItIs);
  expect(await pack(fax({ 262: [1] }, FAX))).toEqual({ ...asItIs, parameters: { K: -1, BlackIs1: true } });

  const white = new Uint8Array(1000).fill(255);
  const packed = await pack(fax({ 256: [800], 257: [10], 259: [1], 262: [1] }, white));
  expect(packed).toMatchObject({ format: 'fax', parameters: { BlackIs1: false } });
  expect(packed?.bytes.length).toBeLessThan(10);

  const dots = new Uint8Array(1000).fill(0x55);
  expect(await pack(fax({ 256: [800], 257: [10], 259: [1], 262: [1] }, dots))).toEqual({
    format: 'gray',
    bytes: dots,
    bitsPerComponent: 1,
  });
});

test('strips of JPEG data become one file without a loss', async () => {
  const [tables, ...strips] = JPEG_STRIPS.trim()
    .split(/\n\n/)
    .map(text => new Uint8Array(Buffer.from(text, 'base64')));
  const tags = { 256: [40], 257: [40], 258: [8, 8, 8], 259: [7], 262: [6], 277: [3], 278: [16] };
  const [image] = tiffImages(tiffFile([{ tags, strips, tables }]));
  if (!image) throw new Error('no image');
  const { format, bytes } = await packTiff(image);
  const { pixels } = await decodeTiff(image);
  expect(format).toBe('jpg');
  expect(unpackJpeg(bytes, image)).toEqual(pixels.filter((_, at) => at % 4 !== 3));
  // The circle in its middle is white.
  expect(pixels.subarray(4 * 820, 4 * 821).every(value => value > 245)).toBe(true);
});

test('faxes have two resolutions, thumbnails are no pages, and a file may lead back to its beginning', () => {
  const [first, thumbnail, last] = [fax({ 282: [204], 283: [98] }, FAX), fax({ 254: [1] }, FAX), fax({}, FAX)];
  const file = tiffFile([{ ...first, tags: { ...first.tags, 274: [6] } }, thumbnail, last]);
  expect(tiffImages(file)).toMatchObject([
    { resolution: { x: 204, y: 98 }, orientation: 6 },
    { resolution: undefined },
  ]);
  // The last image leads to the first.
  file.set(file.subarray(4, 8), file.length - 4);
  expect(tiffImages(file)).toHaveLength(2);
});

test.each<[string, () => unknown]>([
  ['données incomplètes', () => tiffImages(tiffFile([fax({}, FAX), fax({}, FAX)]).slice(0, 250))],
  ['données incomplètes', () => pack(fax({}, new Uint8Array(50)))],
  ['données incomplètes', () => pack(small(2, 3, { 259: [5], 256: [20_000], 257: [9000] }, [128, 0, 0, 0]))],
  ['taille 40000 × 8 refusée', () => pack(fax({ 256: [40_000] }, FAX))],
  ['compression 34661 non prise en charge', () => pack(small(2, 3, { 259: [34661] }, Array(12).fill(0)))],
])('can’t be read: %s', async (why, read) => expect(async () => read()).rejects.toThrow(`TIFF illisible : ${why}`));

/** 40 × 40 pixels: their tables, then three strips. */
const JPEG_STRIPS = `
/9j/2wBDAAgGBgcGBQgHBwcJCQgKDBQNDAsLDBkSEw8UHRofHh0aHBwgJC4nICIsIxwcKDcpLDAxNDQ0Hyc5PTgyPC4zNDL/2wBDAQkJCQwLDBgNDRgy
IRwhMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjL/xAAfAAABBQEBAQEBAQAAAAAAAAAAAQIDBAUGBwgJCgv/
xAC1EAACAQMDAgQDBQUEBAAAAX0BAgMABBEFEiExQQYTUWEHInEUMoGRoQgjQrHBFVLR8CQzYnKCCQoWFxgZGiUmJygpKjQ1Njc4OTpDREVGR0hJSlNU
VVZXWFlaY2RlZmdoaWpzdHV2d3h5eoOEhYaHiImKkpOUlZaXmJmaoqOkpaanqKmqsrO0tba3uLm6wsPExcbHyMnK0tPU1dbX2Nna4eLj5OXm5+jp6vHy
8/T19vf4+fr/xAAfAQADAQEBAQEBAQEBAAAAAAAAAQIDBAUGBwgJCgv/xAC1EQACAQIEBAMEBwUEBAABAncAAQIDEQQFITEGEkFRB2FxEyIygQgUQpGh
scEJIzNS8BVictEKFiQ04SXxFxgZGiYnKCkqNTY3ODk6Q0RFRkdISUpTVFVWV1hZWmNkZWZnaGlqc3R1dnd4eXqCg4SFhoeIiYqSk5SVlpeYmZqio6Sl
pqeoqaqys7S1tre4ubrCw8TFxsfIycrS09TV1tfY2dri4+Tl5ufo6ery8/T19vf4+fr/2Q==

/9j/wAARCAAQACgDASIAAhEBAxEB/9oADAMBAAIRAxEAPwDh/Mo8yqu+tLQ9Gv8AxFqsWnadF5k75JJOFRR1Zj2A/wDrdTXK8ut0P1aWYqKcpOyRX8yj
zK9Xi+BzG2Hm6+FnI5CWuVB9M7gT9eK868UeGNS8J6iLTUUUhxuimjOUkX29x3B5/MUlgIvRHNQz2hXly053fz/UzfMoqrvoqv7N8jr+v+Z//9k=

/9j/wAARCAAQACgDASIAAhEBAxEB/9oADAMBAAIRAxEAPwDzPzPevZfgOkLnXJcKZ18lQSOQp3nj6kD8hXiPmVu+EvF174Q1tNRs1WQFTHNC5wsqHqPY
8Ag9iO4yD9dicqnOk4w3PbxOK9rScL7n1vXmXxwSH/hDrSVwvnLeqsbY5wUfI+nA/IVHF8d/DTWoeWx1NJsfNGsaMM+x3DI9+PpXk/jrx7eeNdRikkhF
tZ24Igtw27GerMe5OB7AD6k+Vg8pxLqpzjZI83DXhVU9rHO+Z70VW8yivc/s3yPZ+v8Amf/Z

/9j/wAARCAAIACgDASIAAhEBAxEB/9oADAMBAAIRAxEAPwDyDzKPMoor9p9hDscftp9w8yjzKKKPYQ7B7afcPMoooo9hDsHtp9z/2Q==`;

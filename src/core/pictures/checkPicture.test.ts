import { expect, test } from 'vitest';
import { pngFile } from '../pdf/pngFile';
import { latin1Bytes } from '../pdf/strings';
import { checkPicture } from './checkPicture';

const png = pngFile(3, 2, { bytes: new Uint8Array(18), count: 3 });
const huge = png.slice();
huge.set([0, 0, 200, 0, 0, 0, 200, 0], 16);

/** What a camera writes when it was held on its side: the pixels lie as they were taken. */
const turned = 'Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0';
const part = (marker: string, data: string) => `\xff${marker}\0${String.fromCharCode(data.length + 2)}${data}`;
const frame = (colors: number, bits = '\x08') => `${bits}\0\x14\0\x28${String.fromCharCode(colors)}`;
const jpeg = (...parts: string[]) => latin1Bytes(`\xff\xd8${parts.join('')}\xff\xda\0\x08pixels`);

test.each<[string, Uint8Array, object]>([
  ['PNG', png, { format: 'png', width: 3, height: 2 }],
  ['JPEG', jpeg(part('\xc0', frame(3))), { format: 'jpg', width: 40, height: 20 }],
  ['JPEG of inks, after a filler', jpeg('\xff', part('\xc2', frame(4))), { format: 'jpg', width: 40, height: 20 }],
  [
    'JPEG taken on its side',
    jpeg(part('\xe1', turned), part('\xc0', frame(3))),
    { format: 'jpg', width: 20, height: 40 },
  ],
])('a %s is taken with the size that is seen', async (_, bytes, picture) => {
  expect(await checkPicture(bytes)).toEqual(picture);
});

test.each<[string, Uint8Array]>([
  ['a PNG that is cut off', png.subarray(0, 40)],
  ['one that promises more pixels than it can hold', huge],
  ['a JPEG without pixels', jpeg(part('\xc0', frame(3))).subarray(0, 12)],
  ['one that no PDF reader knows', jpeg(part('\xc3', frame(3)))],
  ['one of twelve bits', jpeg(part('\xc1', frame(3, '\x0c')))],
  ['another file', latin1Bytes('GIF89a')],
  ['nothing', new Uint8Array()],
])('%s is refused with a sentence', async (_, bytes) => {
  await expect(checkPicture(bytes)).rejects.toThrow('Cette image n’est pas lisible');
});

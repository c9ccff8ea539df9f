import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openDocument } from '../../../test/openDocument';
import type { BuildOptions } from '../build/build';
import { applyThumbnails } from '../build/finished/applyThumbnails';
import { ALL_PERMISSIONS } from '../pdf/encryption/permissions';
import { openPdf } from '../pdf/openPdf';
import { latin1, latin1Bytes } from '../pdf/strings';
import { countThumbnails } from './pageThumbnails';

const FILE = handmade('a b', {
  a: '/Thumb @old',
  b: '/Thumb @old',
  old: '<</Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream former look',
});
const FORMER = 'former look';
const security = { userPassword: 'user', ownerPassword: '', permissions: ALL_PERMISSIONS };
const image = (look: string) => ({ width: 3, height: 4, jpeg: latin1Bytes(look) });

async function saved(options: BuildOptions, password = '') {
  const { build } = await openDocument([FILE]);
  const { bytes } = await build(undefined, password ? { security } : {}, options);
  return { count: countThumbnails(await openPdf(bytes, password)), text: latin1(bytes) };
}

test('new ones take the place of all that were there, also where a page can’t be drawn', async () => {
  const given: string[] = [];
  const drawThumbnails = async (pdf: Uint8Array) => {
    given.push(latin1(pdf));
    return [undefined, image('new look')];
  };
  const { count, text } = await saved({ thumbnails: 'embed', drawThumbnails });
  expect(count).toBe(1);
  expect(text).toContain('new look');
  expect([text, ...given].join()).not.toContain(FORMER);
});

test('a document is saved without them where none can be drawn', async () => {
  const drawThumbnails = () => Promise.reject(new Error('no memory'));
  expect((await saved({ thumbnails: 'embed', drawThumbnails })).count).toBe(0);
});

test.each<[string, BuildOptions, string, number]>([
  ['stay unless something else is asked', {}, '', 2],
  ['go', { thumbnails: 'remove' }, '', 0],
  ['stay in a document with a password', { thumbnails: 'remove' }, 'user', 2],
])('they %s', async (_, options, password, left) => {
  const { count, text } = await saved(options, password);
  expect(count).toBe(left);
  expect(text.includes(FORMER)).toBe(left > 0 && !password);
});

test('a finished file gets them, and loses them', async () => {
  const filled = await applyThumbnails(FILE, 'embed', [image('new look')]);
  expect([FORMER, 'new look'].map(look => latin1(filled).includes(look))).toEqual([false, true]);
  expect(countThumbnails(await openPdf(await applyThumbnails(filled, 'remove')))).toBe(0);
});

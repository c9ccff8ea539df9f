import { expect, test, vi } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';

test('a document opened elsewhere takes along only what the other page needs', async () => {
  const openElsewhere = vi.fn(async () => {});
  const { platform } = playPlatform({ openElsewhere });
  const file = { name: 'a.pdf', bytes: new Uint8Array(), source: {} };
  await platform.tabs.open(
    [
      [{ ...file, startPage: 0, print: false }],
      [{ ...file, madeOf: '/a.jpg', notice: 'Sans profil', startPage: 2, print: true }],
    ],
    'tabs',
  );
  const { source, ...plain } = file;
  expect(openElsewhere).toHaveBeenCalledExactlyOnceWith(
    [[plain], [{ ...plain, madeOf: '/a.jpg', notice: 'Sans profil', startPage: 2, print: true }]],
    'tabs',
  );
});

import { expect, test } from 'vitest';
import { recentFolders } from './recentFolders';

test('pinned folders come first, then those of the latest documents, each once', () => {
  const recents = ['C:\\a\\1.pdf', 'E:\\2.pdf', '/3.pdf', 'c:\\DOCS\\4.pdf', '/b/5.pdf', '/b/6.pdf'].map(
    (location, rank) => ({
      name: '',
      location,
      date: `2026-01-0${rank}`,
    }),
  );
  expect(recentFolders(recents, ['C:\\Docs'], 3).map(({ path, pinned }) => (pinned ? `*${path}` : path))).toEqual([
    '*C:\\Docs',
    '/b',
    '/',
    'E:\\',
  ]);
});

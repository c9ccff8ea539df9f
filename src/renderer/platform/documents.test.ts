import { expect, test, vi } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';

test('of the files that arrive, all that can be read open together, and each other one is reported', async () => {
  let arrive = (_paths: string[]) => {};
  const { platform, files } = playPlatform({
    initialDocuments: async () => [],
    onOpenPaths(handler) {
      arrive = handler;
      return () => {};
    },
  });
  const bytes = new Uint8Array([1]);
  files.set('/un.pdf', bytes).set('/trois.pdf', bytes);
  const open = vi.fn();
  const report = vi.fn();
  platform.onOpenDocuments(open, report);

  arrive(['/un.pdf', '/deux.pdf', '/trois.pdf', '/quatre.pdf']);
  await vi.waitFor(() => expect(report).toHaveBeenCalledTimes(2));
  expect(open.mock.calls).toEqual([
    [[[{ name: 'un.pdf', bytes, location: '/un.pdf' }], [{ name: 'trois.pdf', bytes, location: '/trois.pdf' }]]],
  ]);
  expect(report.mock.calls.map(([{ message }]) => message)).toEqual([
    '« deux.pdf » est introuvable',
    '« quatre.pdf » est introuvable',
  ]);
  arrive(['/deux.pdf']);
  await vi.waitFor(() => expect(report).toHaveBeenCalledTimes(3));
  expect(open).toHaveBeenCalledOnce();
});

test('a document opened elsewhere takes along only what the other page needs', async () => {
  const openElsewhere = vi.fn(async () => {});
  const { platform } = playPlatform({ openElsewhere });
  const file = { name: 'a.pdf', bytes: new Uint8Array(), source: {} };
  await platform.tabs.open(
    [[{ ...file, startPage: 0, print: false }], [{ ...file, startPage: 2, print: true }]],
    'tabs',
  );
  const { source, ...plain } = file;
  expect(openElsewhere).toHaveBeenCalledExactlyOnceWith([[plain], [{ ...plain, startPage: 2, print: true }]], 'tabs');
});

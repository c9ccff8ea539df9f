import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playWindow } from '../../../../test/playWindow';
import { setStatus } from '../../state/frame/status';
import { openFromInbox } from './openFromInbox';
import { watchInbox } from './watchInbox';

const reference = (name: string) => ({ name, location: `/scanner/${name}` });

/** A window over a folder that gets files. */
function play(isPrimary = true) {
  vi.useFakeTimers();
  const facts = new Map<string, { size: number; modified: number }>();
  const moved: string[] = [];
  const window = playWindow([], {
    isPrimaryTab: async () => isPrimary,
    listFolder: async () => [...facts.keys()],
    fileInfo: async paths => paths.map(path => facts.get(path) ?? null),
    moveToProcessed: async path => `${moved.push(path)}`,
  });
  const put = (name: string, size: number, modified = Date.now()) =>
    void facts.set(reference(name).location, { size, modified });
  const watching = new AbortController();
  onTestFinished(() => watching.abort());
  const watch = async () => {
    void watchInbox(window.app, '/scanner', watching.signal);
    await vi.advanceTimersByTimeAsync(1000);
  };
  return { ...window, put, moved, watch };
}

test('an arrival is told once, when the scanner has written all of it', async () => {
  const { app, put, said, watch } = play();
  put('ancien.pdf', 9);
  await watch();
  put('nouveau.pdf', 10);
  put('autre.pdf', 10);
  // It grows while the window looks at it.
  const growing = setInterval(() => put('nouveau.pdf', Date.now()), 100);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('1 nouvelle(s) numérisation(s) (autre.pdf)');
  clearInterval(growing);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('1 nouvelle(s) numérisation(s) (nouveau.pdf)');
  setStatus(app, '');
  await vi.advanceTimersByTimeAsync(40_000);
  expect(said()).toBe('');
});

test('only one tab tells of them', async () => {
  const { put, said, watch } = play(false);
  await watch();
  put('nouveau.pdf', 10);
  await vi.advanceTimersByTimeAsync(40_000);
  expect(said()).toBe('');
});

test('a file that can’t be read, or is still being written, stays where it is', async () => {
  const { app, put, files, moved } = play();
  files.set('/scanner/a.pdf', handmade('Un'));
  put('a.pdf', 10);
  const opening = openFromInbox(app, reference('a.pdf'));
  const refused = expect(opening).rejects.toThrow('« a.pdf » est encore en cours d’écriture');
  await vi.advanceTimersByTimeAsync(1000);
  put('a.pdf', 20);
  await vi.advanceTimersByTimeAsync(5000);
  await refused;

  vi.useRealTimers();
  put('b.jpg', 10, 0);
  files.set('/scanner/b.jpg', new TextEncoder().encode('no picture'));
  await expect(openFromInbox(app, reference('b.jpg'))).rejects.toThrow('« b.jpg »');
  expect(moved).toEqual([]);
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeDialogs } from '../../../test/fakeShell';
import { answerLaunches } from './furtherLaunches';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function runningProgram({ windows = 1, early = [] as string[][] } = {}) {
  const did: unknown[] = [];
  const dialogs = new FakeDialogs();
  let launch = (_args: string[]) => {};
  answerLaunches(
    {
      onLaunch(listener) {
        launch = listener;
        early.forEach(listener);
      },
      end() {},
      awaited: new AbortController().signal,
    },
    {
      dialogs,
      windowCount: () => windows,
      openFromExplorer: paths => did.push(paths),
      sendCommand: command => did.push(command),
      quit: () => did.push('quit'),
    },
  );
  return { did, dialogs, launch: (...args: string[]) => launch(args) };
}

test('ten launches 100 ms apart open their files as one batch, 300 ms after the last', () => {
  const { did, launch } = runningProgram();
  const files = Array.from({ length: 10 }, (_, number) => `/${number}.pdf`);
  for (const file of files) {
    vi.advanceTimersByTime(100);
    launch(file);
  }
  vi.advanceTimersByTime(299);
  expect(did).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(did).toEqual([files]);

  launch('/later.pdf');
  vi.runAllTimers();
  expect(did).toEqual([files, ['/later.pdf']]);
});

test('files of launches during the start join the first window before its page can have asked for them', () => {
  const { did } = runningProgram({ early: [['/a.pdf'], ['/b.pdf']] });
  expect(did).toEqual([['/a.pdf', '/b.pdf']]);
  vi.runAllTimers();
  expect(did).toHaveLength(1);
});

test.each([
  ['nothing', 1, [], [[]]],
  ['a command beside a file', 1, ['--commande=scan', '/a.pdf'], [[], 'scan']],
  ['a safe start over open windows', 1, ['--sans-echec', '/a.pdf', '--commande=scan'], [[]]],
  ['the start of Windows', 1, ['--imprimante'], []],
  ['the start of Windows, and a file', 1, ['--imprimante', '/a.pdf'], [['/a.pdf']]],
  ['a safe start without a window', 0, ['--sans-echec', '/a.pdf'], ['quit']],
])('a launch with %s', (_, windows, args, expected) => {
  const { did, dialogs, launch } = runningProgram({ windows });
  launch(...args);
  vi.runAllTimers();
  expect(did).toEqual(expected);
  expect(dialogs.boxes.map(box => box.message)).toEqual(
    windows && args.includes('--sans-echec') ? ['Ostrel PDF est déjà ouvert.'] : [],
  );
});

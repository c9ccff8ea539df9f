import { setImmediate } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { Signal } from '../../shared/signal';
import { documentQueue } from '../saving/writeQueue';
import { createEnding } from './ending';
import { createLeaving, type LeavingNeeds } from './leaving';
import { relaunch } from './relaunch';

vi.mock('./relaunch');
temporaryProfile();

interface Situation {
  hasPrinter?: boolean;
  /** A print window that its user has not answered. */
  hasPrint?: boolean;
  hasUpdate?: boolean;
  isOutdated?: boolean;
  inBackground?: boolean;
}

/** The program with one window, whose user closes or keeps it. */
function play({ hasPrinter, hasPrint, hasUpdate, isOutdated, inBackground = false }: Situation) {
  const did: string[] = [];
  vi.mocked(relaunch).mockReset();
  vi.mocked(relaunch).mockImplementation((...args) => void did.push(['starts anew', ...args].join(' ')));
  const shell = new FakeShell();
  const lastClosed = new Signal();
  let count = inBackground ? 0 : 1;
  let answerPrint = () => {};
  const answered = hasPrint ? new Promise<void>(resolve => (answerPrint = resolve)) : Promise.resolve();
  const user = { keeps: false };
  const open = () => shell.windowsChanged.emit(++count);
  function close() {
    shell.windowsChanged.emit(--count);
    lastClosed.emit();
  }
  const windows: LeavingNeeds['windows'] = {
    async closeAll() {
      if (count && !user.keeps) close();
      return [];
    },
    windowCount: () => count,
    onLastClosed: lastClosed.on,
  };
  const printerChanged = new Signal();
  const { leave } = createLeaving({
    shell,
    windows,
    inBackground,
    ending: createEnding(code => void did.push(`ends ${code}`)),
    printer: {
      keepAlive: () => !!hasPrinter,
      onChanged: printerChanged.on,
      whenAnswered: () => answered,
      whenMade: async () => {},
      refreshIcon: () => did.push('rests'),
    },
    updates: {
      isWaiting: async () => !!hasUpdate,
      async install(stayed) {
        if (hasUpdate) did.push('installs');
        return stayed ? 'unseen' : undefined;
      },
    },
    session: { windowsAre() {} },
    isOutdated: () => !!isOutdated,
    onSurvived: reason => did.push(reason),
  });
  const printerIs = (isThere: boolean) => {
    hasPrinter = isThere;
    printerChanged.emit();
  };
  return { did, shell, user, open, close, leave, printerIs, answerPrint: () => answerPrint() };
}
type Play = ReturnType<typeof play>;
/** All that waits for nothing is done by the next turn. */
const settle = () => setImmediate();

const UNSEEN = 'starts anew --imprimante';

test.each<[what: string, situation: Situation, act: (program: Play) => unknown, did: string[]]>([
  ['the last window ends it', {}, ({ close }) => close(), ['ends 0']],
  ['it stays for prints', { hasPrinter: true }, ({ close }) => close(), ['rests']],
  ['an update is installed', { hasUpdate: true }, ({ close }) => close(), ['installs', 'ends 0']],
  [
    'after an update it comes back for prints',
    { hasUpdate: true, hasPrinter: true },
    ({ close }) => close(),
    ['installs', UNSEEN, 'ends 0'],
  ],
  [
    'what held for this launch only ends with its windows',
    { isOutdated: true, hasPrinter: true },
    ({ close }) => close(),
    ['rests', UNSEEN, 'ends 0'],
  ],
  ['an open print keeps it', { hasPrint: true }, ({ close }) => close(), []],
  ['« Quitter » leaves prints for the next start', { hasPrint: true, hasPrinter: true }, p => p.leave(), ['ends 0']],
  ['« Quitter » ends it without a window', { inBackground: true, hasPrinter: true }, p => p.leave(), ['ends 0']],
  ['a restart comes before an update', { hasUpdate: true }, p => p.leave('seen'), ['starts anew', 'ends 0']],
  ['without its browser it ends', {}, ({ shell }) => shell.lost.emit('lost'), ['ends 1']],
  ['without its browser it stays for prints', { hasPrinter: true }, p => p.shell.lost.emit('lost'), ['lost']],
])('%s', async (_what, situation, act, did) => {
  const program = play(situation);
  void act(program);
  await settle();
  expect(program.did).toEqual(did);
});

test('once somebody has removed the printer, nobody is left with a program that he can’t see', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { did, printerIs } = play({ hasPrinter: true, inBackground: true });
  for (const isThere of [false, true]) printerIs(isThere);
  vi.runAllTimers();
  await settle();
  expect(did).toEqual([]);
  printerIs(false);
  vi.runAllTimers();
  await settle();
  expect(did).toEqual(['ends 0']);
});

test('whoever keeps an unsaved document has the program as before', async () => {
  const { did, user, leave, close } = play({ hasPrinter: true });
  user.keeps = true;
  expect(await leave('seen')).toBe(false);
  close();
  await settle();
  expect(did).toEqual(['rests']);
});

test('a window that opens while the last document is written keeps the program, which later stays for prints', async () => {
  const { did, open, close, leave } = play({ hasPrinter: true });
  let written = () => {};
  void documentQueue.run('/lent.pdf', () => new Promise<void>(resolve => (written = resolve)));
  const left = leave('seen');
  await settle();
  open();
  written();
  expect(await left).toBe(false);
  close();
  await settle();
  expect(did).toEqual(['rests']);
});

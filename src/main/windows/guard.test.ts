import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { PRINT_DIALOG_OPEN } from '../../bridge/journal';
import { forgetActivity, recordActivity } from '../journal/activity';
import type { WindowNeeds } from './records';

temporaryProfile();
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
afterEach(() => void vi.useRealTimers());

async function play(needs?: Partial<WindowNeeds>) {
  const played = playWindows(needs);
  await played.open('a [b*]');
  const { shell } = played;
  const page = played.page('b');
  const shown = () => shell.ask(page, 'interfaceReady');
  forgetActivity(page.id);
  await Promise.all([shown(), shell.ask(played.page('a'), 'interfaceReady')]);
  return {
    ...played,
    page,
    behind: played.page('a'),
    shown,
    /** The page that was loaded again has offered the recovery copies. */
    async offered() {
      await shell.ask(page, 'copiesOffered');
      await vi.advanceTimersByTimeAsync(1000);
    },
    loads: () => page.loads.slice(1).map(load => load.page),
    crashWindows: () => shell.windows.filter(({ shown }) => shown?.address === 'plantage' || shown === null),
    async hang(...presses: string[]) {
      shell.dialogs.presses.push(...presses);
      page.unresponsive.emit();
      await played.settle();
    },
  };
}

test.each([
  [4, ['interface', 'erreur']],
  [6, ['interface', 'interface']],
])('two failures %i minutes apart, though the page was shown between them', async (minutes, pages) => {
  const { page, shown, offered, loads, strips, crashWindows } = await play();
  page.kill();
  expect([strips(), page.loads[1]?.query]).toEqual(['a [b]', { reprise: '1' }]);
  await shown();
  expect(crashWindows()).toEqual([]);
  await offered();
  expect(strips()).toBe('a [Accueil]');
  vi.advanceTimersByTime(minutes * 60_000);
  page.kill();
  expect([loads(), crashWindows().length]).toEqual([pages, 1]);
});

test('a crash window that the user has closed stays away for a minute, and one that fails for good', async () => {
  const { shell, page, offered, crashWindows } = await play();
  async function failAfter(seconds: number) {
    await shell.ask(page, 'retryInterface');
    await shell.ask(page, 'interfaceReady');
    vi.advanceTimersByTime(seconds * 1000);
    page.kill();
    await offered();
    return crashWindows().length;
  }
  await failAfter(0);
  crashWindows()[0]?.closeAsked.emit();
  expect([await failAfter(30), await failAfter(60)]).toEqual([1, 2]);
  crashWindows()[1]?.shown?.kill();
  expect(await failAfter(90)).toBe(2);
});

test('files that can’t be opened are told of in one box at a time, and a report is asked for after that', async () => {
  const { shell, page, offered, crashWindows, settle } = await play();
  const boxes: { message: string; close: () => void }[] = [];
  vi.spyOn(shell.dialogs, 'message').mockImplementation(
    (_, { message }) => new Promise(resolve => boxes.push({ message, close: () => resolve(0) })),
  );
  page.kill();
  for (const sentence of ['b', 'c', 'd']) {
    await shell.ask(page, 'notOpened', [sentence]);
    await settle();
  }
  await offered();
  expect([boxes.map(({ message }) => message), crashWindows()]).toEqual([['b'], []]);
  for (const at of [0, 1]) {
    boxes[at]?.close();
    await settle();
  }
  await vi.advanceTimersByTimeAsync(1000);
  expect([boxes.map(({ message }) => message), crashWindows().length]).toEqual([['b', 'c\nd'], 1]);
});

test('a page that fails gets its document back once, unless the user wanted to be rid of it', async () => {
  const { shell, page, show, hang } = await play();
  const interrupted = () => shell.ask(page, 'interruptedDocument');
  page.kill();
  expect([await interrupted(), await interrupted()]).toEqual([{ location: '/b', dirty: true }, null]);
  await show(page, 'b');
  page.kill();
  expect(await interrupted()).toBeNull();
  await shell.ask(page, 'retryInterface');
  await shell.ask(page, 'interfaceReady');
  await show(page, 'b');
  await hang('Recharger l’onglet');
  expect(await interrupted()).toBeNull();
});

test('after the error page comes a box, which closes that tab alone; a new try starts afresh', async () => {
  const relaunch = vi.fn(async () => {});
  const { shell, page, loads, strips, settle } = await play({ relaunch });
  for (const _ of [1, 2]) page.kill();
  await shell.ask(page, 'retryInterface');
  for (const _ of [1, 2]) page.kill();
  expect(loads()).toEqual(['interface', 'erreur', 'interface', 'interface', 'erreur']);
  shell.dialogs.presses.push('Redémarrer sans accélération matérielle', 'Fermer la fenêtre');
  page.loadFailed.emit('ERR_FAILED');
  await settle();
  expect([relaunch.mock.calls.length, strips()]).toEqual([1, '[a]']);
});

test('a page has 30 s to be shown, and more when the core itself was held up', async () => {
  const { shell, page, loads } = await play();
  await shell.ask(page, 'retryInterface');
  page.loaded.emit();
  vi.setSystemTime(Date.now() + 10_000);
  vi.advanceTimersByTime(59_000);
  expect(loads()).toHaveLength(1);
  // Its process does not even end.
  vi.spyOn(page, 'kill').mockImplementation(() => {});
  vi.advanceTimersByTime(31_000);
  expect(loads()).toHaveLength(2);
});

test('a page that still loads on a busy computer has 30 s more, three times; one that hangs has not', async () => {
  const { shell, page, loads, hang } = await play();
  await shell.ask(page, 'retryInterface');
  vi.advanceTimersByTime(119_000);
  expect(loads()).toHaveLength(1);
  vi.advanceTimersByTime(2000);
  expect(loads()).toHaveLength(2);
  await shell.ask(page, 'retryInterface');
  await hang();
  vi.advanceTimersByTime(31_000);
  expect(loads()).toHaveLength(4);
});

test('a busy computer needs seconds to end a page that hangs: the next one opens what that was made for', async () => {
  const { shell, page, shown, loads, hang } = await play();
  await shell.ask(page, 'retryInterface');
  await shown();
  vi.spyOn(page, 'kill').mockImplementation(() => {});
  await hang();
  vi.advanceTimersByTime(10_000);
  page.gone.emit('crashed', 5);
  expect(loads()).toEqual(['interface', 'interface']);
});

test('a page that hangs with a document is only loaded again when the user says so, and without a crash window', async () => {
  const { shell, windows, page, hang, loads, strips, crashWindows } = await play();
  await hang('Attendre');
  await vi.advanceTimersByTimeAsync(25_000);
  expect([shell.dialogs.boxes.map(({ message }) => message), strips()]).toEqual([['« b » ne répond plus.'], '[a] b*']);
  shell.dialogs.presses.push('Recharger l’onglet');
  await windows.showTab(page);
  await vi.advanceTimersByTimeAsync(1000);
  expect([loads(), strips(), crashWindows()]).toEqual([['interface'], 'a [b]', []]);
});

test('a page that answers again while the question is open is not loaded again, and the question goes', async () => {
  const { shell, page, hang, loads } = await play();
  let isSettled: boolean | undefined;
  const question = vi.spyOn(shell.dialogs, 'message').mockImplementation(async (_, { settled }) => {
    page.responsive.emit();
    isSettled = settled?.aborted;
    return 1;
  });
  await hang();
  expect([question.mock.calls.length, loads(), isSettled]).toEqual([1, [], true]);
});

test('of a page that hangs behind another tab, its user is asked once he goes there', async () => {
  const { shell, windows, behind } = await play();
  behind.unresponsive.emit();
  await vi.advanceTimersByTimeAsync(5000);
  expect(shell.dialogs.boxes).toEqual([]);
  await windows.showTab(behind);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shell.dialogs.boxes.map(({ message }) => message)).toEqual(['« a » ne répond plus.']);
});

test('with no other tab to go to, the question comes again for as long as the page hangs', async () => {
  const { shell, page, hang } = await play();
  await shell.ask(page, 'closeTab', 1);
  await hang('Attendre', 'Attendre');
  await vi.advanceTimersByTimeAsync(25_000);
  page.responsive.emit();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shell.dialogs.boxes).toHaveLength(2);
});

test.each([
  ['nothing', undefined, 0, 1],
  ['an opening', 'ouverture', 1, 0],
  ['a batch', undefined, 1, 0],
  ['the print dialog', PRINT_DIALOG_OPEN, 0, 0],
])('a page without a document that hangs in %s', async (what, step, boxes, reloads) => {
  const { shell, page, hang, loads } = await play();
  await shell.ask(page, 'setDirty', false, '', false);
  await shell.ask(page, 'setInBatch', what === 'a batch');
  if (step) recordActivity(page.id, 'step', step);
  await hang();
  expect([shell.dialogs.boxes.length, loads().length]).toEqual([boxes, reloads]);
});

test('pages that the browser closes by itself come back in their places, unless it ends or closes them for good', async () => {
  const played = await play();
  const { shell, windows, start, strips, crashWindows } = played;
  await played.open('c* [d]');
  const closeAll = () => {
    for (const view of windows.tabPages()) (view as FakeView).close();
  };
  closeAll();
  expect([strips(), crashWindows()]).toEqual(['a [b] | c [d]', []]);
  expect(await start(windows.tabPages()[2] as FakeView)).toEqual([
    [expect.objectContaining({ name: 'c', location: '/c', interrupted: { location: '/c', dirty: true } })],
  ]);
  closeAll();
  expect(strips()).toBe('a [b] | c [d]');
  // Nobody ever sees them.
  for (let times = 0; times < 3; times++) closeAll();
  expect(windows.windowCount()).toBe(0);

  const left = await played.open('e');
  shell.ending = true;
  closeAll();
  expect([left.tabs, windows.windowCount()]).toEqual([[], 0]);
});

test('of a document that was never saved, nor copied, its user is told', async () => {
  const { shell, windows, page, start, settle } = await play();
  await shell.ask(page, 'setDirty', true, 'Sans titre', true, undefined);
  page.close();
  await start(windows.tabPages()[1] as FakeView);
  for (const view of windows.tabPages()) await shell.ask(view, 'tabReady');
  await settle();
  expect(shell.dialogs.boxes.map(({ message }) => message)).toEqual([
    expect.stringContaining('« Sans titre » n’a jamais été enregistré'),
  ]);
});

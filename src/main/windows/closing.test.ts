import { afterEach, expect, test, vi } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';
import type { TabsState } from '../../bridge/tabs';
import type { View } from '../shell/shell';

afterEach(() => vi.useRealTimers());

test.each([
  [
    'a* b c*',
    'd',
    '2 documents contiennent des modifications non enregistrées. Fermer quand même ?',
    'Fermer sans enregistrer',
  ],
  [
    'a* b c*',
    '',
    '2 documents contiennent des modifications non enregistrées. Quitter quand même ?',
    'Quitter sans enregistrer',
  ],
  ['a b*', 'd', '« b » contient des modifications non enregistrées. Fermer quand même ?', 'Fermer sans enregistrer'],
  [
    'a*',
    '',
    'Le document contient des modifications non enregistrées. Quitter quand même ?',
    'Quitter sans enregistrer',
  ],
])('closing the window %s beside « %s » asks once', async (strip, other, message, goOn) => {
  const play = playWindows();
  const { win } = await play.open(strip);
  if (other) await play.open(other);

  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes).toMatchObject([{ message, owner: win, buttons: ['Enregistrer', goOn, 'Annuler'] }]);
  expect(play.strips()).toContain(strip.replace(/\w\*/, '[$&]'));

  play.shell.dialogs.presses.push(goOn);
  win.closeAsked.emit();
  await play.settle();
  expect(play.strips()).toBe(other && `[${other}]`);
});

test('a document that lies on no disk is asked about before its page has opened it', async () => {
  const { windows, shell, start, settle, show } = playWindows();
  windows.openDocument({ name: 'Impression.pdf', bytes: new Uint8Array([1]), unsaved: true });
  const [win] = shell.windows;
  const [page] = windows.tabPages() as FakeView[];
  const ask = async () => {
    win?.closeAsked.emit();
    await settle();
    return [shell.dialogs.boxes.length, win?.alive];
  };
  expect(await ask()).toEqual([1, true]);
  await start(page as FakeView);
  shell.dialogs.presses.push('Enregistrer');
  expect(await ask()).toEqual([2, true]);
  await show(page as FakeView, 'Impression.pdf');
  expect(await ask()).toEqual([2, false]);
});

test('while the question is open, a second request asks nothing, and what changes meanwhile is asked about', async () => {
  const play = playWindows();
  const { win } = await play.open('a* b');
  const answer = vi.spyOn(play.shell.dialogs, 'message').mockImplementationOnce(async () => {
    win.closeAsked.emit();
    await play.show(play.page('b'), 'b', true);
    return 1;
  });

  win.closeAsked.emit();
  await play.settle();
  expect(answer.mock.calls.map(([, { message }]) => message)).toEqual([
    '« a » contient des modifications non enregistrées. Quitter quand même ?',
    '« b » contient des modifications non enregistrées. Quitter quand même ?',
  ]);
  expect(play.strips()).toBe('a* [b*]');
});

test('documents are saved one after the other, in front, until one is not', async () => {
  const play = playWindows();
  const { win } = await play.open('a* [b] c* d*');
  play.shell.dialogs.presses.push('Enregistrer', 'Enregistrer');
  win.closeAsked.emit();
  await play.keep('a');
  await play.keep('c', false);
  await play.settle();
  expect(play.shell.dialogs.boxes[0]?.detail).toBe('a\nc\nd');
  expect(play.strips()).toBe('a b [c*] d*');
  expect(play.page('d').lastTold('onKeepChanges')).toEqual(['join']);

  // One that has never been saved has a path only now.
  await play.shell.ask(play.page('d'), 'setDirty', true, 'd', true, '');
  const documents = play.windows.closeAll();
  await play.keep('c');
  await play.keep('d');
  expect(await documents).toEqual(['/a', '/b', '/c', '/d']);
  expect(win.alive).toBe(false);
});

test('a page that has something to tell of its document stays once, in front', async () => {
  const play = playWindows();
  const { win } = await play.open('a [b]');
  play.telling.add(play.page('a'));
  win.closeAsked.emit();
  await play.settle();
  expect(play.strips()).toBe('[a] b');
  win.closeAsked.emit();
  await play.settle();
  expect([win.alive, play.shell.dialogs.boxes]).toEqual([false, []]);
});

test('a page that doesn’t answer in time may hold what was just typed: its window asks, until the page answers', async () => {
  const play = playWindows();
  const { win } = await play.open('a [b]');
  const page = play.page('a');
  play.silent.add(page);
  const message = vi.spyOn(play.shell.dialogs, 'message');
  const close = async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    win.closeAsked.emit();
    await vi.runAllTimersAsync();
    vi.useRealTimers();
    await play.settle();
  };
  await close();
  expect(play.shell.dialogs.boxes).toMatchObject([{ message: expect.stringContaining('« a » est encore occupé') }]);
  expect(win.alive).toBe(true);

  message.mockImplementationOnce(async (_, { settled, cancel = 0 }) => {
    await play.show(page, 'a', true);
    await play.shell.ask(page, 'changesKept', 'join', false);
    await new Promise(resolve => settled?.addEventListener('abort', resolve));
    return cancel;
  });
  await close();
  expect(message.mock.lastCall?.[1].message).toContain('« a » contient des modifications non enregistrées');
  expect(win.alive).toBe(true);
});

test('a window with a page that hangs can be closed', async () => {
  const play = playWindows();
  const { win } = await play.open('a');
  const page = play.page('a');
  play.silent.add(page);
  page.unresponsive.emit();
  await play.settle();
  play.shell.dialogs.presses.push('Fermer sans attendre');
  win.closeAsked.emit();
  await play.settle();
  expect(win.alive).toBe(false);
});

test('a page that fails while it saves keeps its window, and for one that hangs the user is asked again', async () => {
  const play = playWindows();
  const { win } = await play.open('a*');
  const page = play.page('a');
  const close = () => {
    win.closeAsked.emit();
    return play.settle();
  };
  play.shell.dialogs.presses.push('Enregistrer', 'Enregistrer');
  await close();
  page.kill();
  await play.settle();
  expect(win.alive).toBe(true);

  await play.show(page, 'a', true);
  await close();
  page.unresponsive.emit();
  await play.settle();
  play.shell.dialogs.presses.push('Quitter sans enregistrer');
  await close();
  expect(win.alive).toBe(false);
});

test.each([
  ['[a*]', 'Ne pas enregistrer', true, '[a*]'],
  ['[a*] b', 'Ne pas enregistrer', false, '[b]'],
  ['[a*]', 'Annuler', false, '[a*]'],
])('a document of %s that its page closes: %s', async (strip, button, empties, left) => {
  const play = playWindows();
  await play.open(strip);
  play.shell.dialogs.presses.push(button);
  expect(await play.shell.ask(play.page('a'), 'closeDocument')).toBe(empties);
  expect(play.strips()).toBe(left);
});

test('the program that ends without a question lets changed documents leave a copy, but waits for no page that hangs', async () => {
  const play = playWindows();
  await play.open('a* b c*');
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const ended = vi.fn();
  void play.windows.keepCopies().then(ended);
  await play.keep('a');
  expect(play.page('b').lastTold('onKeepChanges')).toBeUndefined();
  expect(ended).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  expect(ended).toHaveBeenCalled();
});

test.each([
  ['a [b] c', 'b', 'a [c]'],
  ['a b [c]', 'c', 'a [b]'],
  ['a b [c]', 'a', 'b [c]'],
])('in %s, closing %s leaves %s', async (strip, title, left) => {
  const play = playWindows();
  await play.open(strip);
  const page = play.page(title);
  await play.shell.ask(page, 'closeTab', page.id);
  expect(play.strips()).toBe(left);
  expect(page.alive).toBe(false);
});

test('the only tab takes its window along after one question', async () => {
  const play = playWindows();
  const closed = vi.fn();
  play.windows.onLastClosed(closed);
  await play.open('a*');
  const page = play.page('a');
  await play.shell.ask(page, 'closeTab', page.id);
  expect(play.strips()).toBe('[a*]');

  play.shell.dialogs.presses.push('Fermer sans enregistrer');
  await play.shell.ask(page, 'closeTab', page.id);
  expect(play.shell.dialogs.boxes).toHaveLength(2);
  expect(play.windows.windowCount()).toBe(0);
  expect(closed).toHaveBeenCalledOnce();
});

test('a page closes no tab of another window', async () => {
  const play = playWindows();
  await play.open('a');
  await play.open('b');
  await play.shell.ask(play.page('a'), 'closeTab', play.page('b').id);
  expect(play.strips()).toBe('[a] | [b]');
});

test('closing all tabs leaves an empty one', async () => {
  const play = playWindows();
  await play.open('[a] b* c');
  await play.shell.ask(play.page('a'), 'closeAllTabs');
  expect(play.strips()).toBe('[a] b* c');

  play.shell.dialogs.presses.push('Tout fermer sans enregistrer');
  await play.shell.ask(play.page('a'), 'closeAllTabs');
  expect(play.shell.dialogs.boxes[1]).toMatchObject({
    message: '« b » contient des modifications non enregistrées. Tout fermer quand même ?',
    detail: 'b',
  });
  expect(play.strips()).toBe('[Accueil]');
});

test('quitting asks each window in turn, and ends with one that stays, as does its follow window', async () => {
  const play = playWindows();
  await play.open('c');
  const origin = await play.open('a*');
  const follower = play.windows.addTab(play.windows.newFrame(), undefined, origin.tabs[0]);
  await play.show(follower.view, 'a', true);
  await play.open('b*');

  await play.shell.ask(play.page('c'), 'closeWindow');
  expect(play.shell.dialogs.boxes).toHaveLength(1);
  play.shell.dialogs.presses.push('Fermer sans enregistrer', 'Annuler');
  await play.shell.ask(play.page('c'), 'closeWindow');
  expect(play.strips()).toBe('[c] | [b*]');

  play.shell.dialogs.presses.push('Fermer sans enregistrer');
  await play.windows.closeAll();
  expect(follower.view.alive).toBe(false);
  expect(play.windows.windowCount()).toBe(0);
});

test('a closed document takes its tab along, unless another one comes at once or the tab stands alone', async () => {
  const play = playWindows();
  const { win } = await play.open('a b');
  const [a, b] = [play.page('a'), play.page('b')];
  vi.useFakeTimers();
  const close = async (page: View, next = '') => {
    await play.shell.ask(page, 'setDirty', false, '', false);
    if (next) await play.show(page, next);
    vi.advanceTimersByTime(300);
  };

  await close(a, 'c');
  expect(play.strips()).toBe('c [b]');
  await close(b);
  expect(play.strips()).toBe('[c]');
  await close(a);
  expect(play.strips()).toBe('[Accueil]');
  expect(win.title).toBe('Ostrel PDF');
});

test('a print that needs its page is lost only when the user says so', async () => {
  let printing: View | undefined;
  const play = playWindows({ isPrinting: page => page === printing });
  const { win } = await play.open('a* [b]');
  const page = play.page('b');
  printing = page;
  // Without its document the page goes on.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await play.shell.ask(page, 'setDirty', false, '', false);
  vi.runAllTimers();
  expect(page.alive).toBe(true);
  await play.show(page, 'b');

  play.shell.dialogs.presses.push('Quitter sans enregistrer');
  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes.at(-1)?.message).toContain('« b » est en cours d’impression');
  expect(win.alive).toBe(true);

  play.shell.dialogs.presses.push('Quitter sans enregistrer', 'Fermer sans imprimer');
  win.closeAsked.emit();
  await play.settle();
  expect(win.alive).toBe(false);
});

test('the question about a print goes once that is printed, and its window closes', async () => {
  let printing: View | undefined;
  const play = playWindows({ isPrinting: page => page === printing });
  const { win } = await play.open('[b]');
  printing = play.page('b');
  vi.spyOn(play.shell.dialogs, 'message').mockImplementation(async (_, { settled, cancel = 0 }) => {
    printing = undefined;
    await new Promise(resolve => settled?.addEventListener('abort', resolve));
    return cancel;
  });
  win.closeAsked.emit();
  await vi.waitUntil(() => !win.alive);
});

test('a window that works on a list of files asks before it leaves them', async () => {
  const play = playWindows();
  const { win } = await play.open('a [b]');
  await play.shell.ask(play.page('a'), 'setInBatch', true);
  play.shell.dialogs.presses.push('Annuler');
  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes.at(-1)?.message).toContain('en cours de traitement');
  expect(win.alive).toBe(true);

  await play.shell.ask(play.page('a'), 'setInBatch', false);
  win.closeAsked.emit();
  await play.settle();
  expect(win.alive).toBe(false);
});

test.each([
  ['Annuler', '[a] b c', undefined],
  ['Nettoyer le document…', '[a] b c', ['sanitize']],
  ['Fermer sans nettoyer', '', undefined],
])('a window with redacted documents that nobody has cleaned asks once: %s', async (button, left, asked) => {
  const play = playWindows();
  const { win } = await play.open('a b [c]');
  const page = play.page('a');
  for (const redacted of [page, play.page('b')]) await play.shell.ask(redacted, 'setUncleaned', 'saved');
  play.shell.dialogs.presses.push(button);
  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes).toMatchObject([
    { message: expect.stringContaining('2 documents ont été caviardés') },
  ]);
  expect([play.strips(), page.lastTold('onRunCommand')]).toEqual([left, asked]);
});

test.each([
  ['unsaved', []],
  ['saved', [expect.stringContaining('Ce document a été caviardé')]],
] as const)('who closes without saving is asked about a redaction that is %s: %j', async (where, asked) => {
  const play = playWindows();
  const { win } = await play.open('[a*]');
  await play.shell.ask(play.page('a'), 'setUncleaned', where);
  play.shell.dialogs.presses.push('Quitter sans enregistrer', 'Fermer sans nettoyer');
  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes.slice(1).map(({ message }) => message)).toEqual(asked);
  expect(win.alive).toBe(false);
});

test('documents of one name show their folders, in their tabs, on their window and in what is asked about them', async () => {
  const play = playWindows();
  const { win } = await play.open('a b [c]');
  const pages = ['a', 'b', 'c'].map(title => play.page(title));
  const places = ['/2026/acte.pdf', '/2027/acte.pdf', '/2027/bail.pdf'];
  for (const [at, page] of pages.entries()) {
    const location = places[at] ?? '';
    await play.shell.ask(page, 'setDirty', at < 2, location.slice('/2026/'.length), true, location);
  }
  const strip = pages[2]?.lastTold('onTabsChanged')?.[0] as TabsState;
  expect(strip.tabs.map(({ title, folder }) => [title, folder])).toEqual([
    ['acte.pdf', '2026'],
    ['acte.pdf', '2027'],
    ['bail.pdf', undefined],
  ]);
  win.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes[0]?.detail).toBe('acte.pdf (2026)\nacte.pdf (2027)');
  expect(win.title).toBe('• acte.pdf (2026) — Ostrel PDF');
});

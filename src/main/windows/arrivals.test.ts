/*
 * Plays the arrival of files in tabs or windows against a fake shell and compares the strips as
 * text, where brackets mark the tab in front and a bar parts two windows. Most tests begin with
 * open(), which asks for the files and starts their pages, then let those pages report in a chosen
 * order. The last one builds its window by hand, because the clock must be fake before anything is
 * made.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';

// A fake clock left in place would stand still for the next test too.
afterEach(() => vi.useRealTimers());

/**
 * The page shown in the first window asks for the files. Their pages are started but have reported
 * nothing yet, so each test decides when and how an arrival ends.
 */
async function open(strip: string, mode: 'tabs' | 'windows', ...paths: string[]) {
  const play = playWindows();
  await play.open(strip);
  const { shell } = play;
  const asker = shell.windows[0]?.shown as FakeView;
  await shell.ask(asker, 'openPathsElsewhere', paths, mode);
  for (const path of paths) await play.start(play.page(path));
  /** What the page of this file has to say. */
  const say = (path: string, word: 'tabReady' | 'openedNothing') => shell.ask(play.page(path), word);
  return { ...play, asker, say };
}

test('whoever does not give the password is where he was, and no tab stays', async () => {
  const { strips, say } = await open('a [b] c', 'tabs', 'secret.pdf');
  // The new tab stands next to b, which stays in front until tabReady.
  expect(strips()).toBe('a [b] secret.pdf c');
  await say('secret.pdf', 'tabReady');
  expect(strips()).toBe('a b [secret.pdf] c');
  await say('secret.pdf', 'openedNothing');
  expect(strips()).toBe('a [b] c');
});

test('a window that was made for a file goes with it, unless it is the last one', async () => {
  const { strips, say, shell, asker, settle } = await open('[a]', 'windows', 'x.pdf', 'y.pdf');
  expect(shell.windows.map(({ visible }) => visible)).toEqual([true, false, false]);
  await say('x.pdf', 'openedNothing');
  expect(strips()).toBe('[a] | [y.pdf]');
  // This leaves y.pdf's hidden window as the last one, so it is kept, gets Accueil and is shown:
  // the third entry turns true.
  await shell.ask(asker, 'closeTab', asker.id);
  await say('y.pdf', 'openedNothing');
  await say('Accueil', 'tabReady');
  await settle();
  expect([strips(), shell.windows.map(({ visible }) => visible)]).toEqual(['[Accueil]', [false, false, true]]);
});

test('a page that fails before its file is open gets it once more', async () => {
  const { say, page, start } = await open('[a]', 'tabs', 'x.pdf');
  const view = page('x.pdf');
  view.kill();
  expect(await start(view)).toMatchObject([[{ name: 'x.pdf' }]]);
  await say('x.pdf', 'openedNothing');
  expect(view.alive).toBe(false);
});

test('a document that comes leaves the keyboard to a small window that has got it meanwhile', async () => {
  const { strips, say, shell, asker } = await open('[a]', 'tabs', 'x.pdf');
  // Made by the shell directly, this window has no strip, so only the focus can tell whether it
  // was disturbed.
  shell.focusedWindow = shell.createWindow({ bounds: { x: 0, y: 0, width: 1, height: 1 } });
  await say('x.pdf', 'tabReady');
  expect([strips(), shell.windows[0]?.focusedView]).toEqual(['a [x.pdf]', asker]);
});

test('a tab that the user leaves aside comes behind, and one that takes long is shown all the same', async () => {
  const { strips, say, shell, windows, page, asker } = await open('[a] b', 'tabs', 'x.pdf');
  await shell.ask(asker, 'activateTab', page('b').id);
  await say('x.pdf', 'tabReady');
  expect(strips()).toBe('a x.pdf [b]');

  // The clock is faked before y.pdf is asked for, so that its wait of 20 seconds runs on it:
  // 19,000 ms leave b in front, 1000 more bring y.pdf.
  vi.useFakeTimers();
  await shell.ask(page('b'), 'openPathsElsewhere', ['y.pdf'], 'tabs');
  vi.advanceTimersByTime(19_000);
  expect(strips()).toBe('a x.pdf [b] y.pdf');
  vi.advanceTimersByTime(1000);
  expect(strips()).toBe('a x.pdf b [y.pdf]');
  expect(windows.windowCount()).toBe(1);
});

test('a tab that the user goes to comes once its page is drawn, before it has its document', async () => {
  const { strips, shell, page, asker } = await open('[a]', 'tabs', 'x.pdf', 'y.pdf');
  await shell.ask(asker, 'cycleTab', 1);
  // From a, two steps pass x.pdf and end at y.pdf, so x.pdf being drawn first changes nothing.
  await shell.ask(asker, 'cycleTab', 1);
  await shell.ask(page('x.pdf'), 'interfaceReady');
  expect(strips()).toBe('[a] x.pdf y.pdf');
  await shell.ask(page('y.pdf'), 'interfaceReady');
  expect(strips()).toBe('a x.pdf [y.pdf]');
  await shell.ask(page('y.pdf'), 'activateTab', page('x.pdf').id);
  expect(strips()).toBe('a [x.pdf] y.pdf');
});

test('one tab is made ahead: it hears what all hear, waits to be taken, and is made anew when it fails', async () => {
  vi.useFakeTimers();
  const { shell, windows, show, strips } = playWindows();
  shell.hidesWindows = true;
  windows.createFrame();
  const first = shell.views[0] as FakeView;
  await show(first, 'a');
  const prepared = () => {
    vi.advanceTimersByTime(1000);
    // The tab made ahead is the living view that has no window yet.
    return shell.views.filter(({ alive, window }) => alive && !window);
  };
  const [failing] = prepared();
  failing?.kill();
  expect(prepared()).toEqual([]);
  await show(first, 'a');
  const [spare] = prepared();
  windows.tellPages('onRecentsChange', []);
  expect(spare?.lastTold('onRecentsChange')).toEqual([[]]);

  vi.advanceTimersByTime(20_000);
  // Not awaited here, as the answer comes only once openElsewhere hands over b.
  const initial = shell.ask(spare as FakeView, 'initialDocuments');
  await shell.ask(first, 'openElsewhere', [[{ name: 'b' }]], 'tabs');
  // Three views are the first, the killed one and the spare: b took the spare and no fourth was
  // made.
  expect([await initial, spare?.window, shell.views.length]).toEqual([[[{ name: 'b' }]], shell.windows[0], 3]);

  expect(strips()).toBe('[a] b');
  await show(spare as FakeView, 'b');
  expect(strips()).toBe('a [b]');
  expect(prepared()).toHaveLength(1);
});

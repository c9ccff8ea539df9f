import { expect, test } from 'vitest';
import { playWindows } from '../../../test/playWindows';
import type { Rect } from '../shell/shell';

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height });

test.each([
  ['b', 3, 'a c b d'],
  ['d', 0, 'd a b c'],
  ['b', 4, 'a c d b'],
  ['b', -7, 'b a c d'],
  ['b', Number.NaN, 'a b c d'],
])('in a b c d, %s dropped at %i gives %s', async (title, index, expected) => {
  const play = playWindows();
  await play.open('a b c d');
  await play.shell.ask(play.page('a'), 'attachTab', play.page(title).id, index);
  expect(play.strips().replace(/[[\]]/g, '')).toBe(expected);
});

test('a tab dropped on the strip of another window goes there as it is', async () => {
  const play = playWindows();
  await play.open('a [b*] c');
  const target = await play.open('d e');
  const page = play.page('b');

  await play.shell.ask(play.page('d'), 'attachTab', page.id, 1);
  expect(play.strips()).toBe('a [c] | d [b*] e');
  expect(page.loads).toHaveLength(1);
  expect(target.win).toMatchObject({ raises: 1, focusedView: page });
});

test('a window left empty by a move closes without a question', async () => {
  const play = playWindows();
  await play.open('a*');
  const target = await play.open('b');
  await play.shell.ask(play.page('a'), 'moveTabToWindow', play.page('a').id, target.id);
  expect(play.strips()).toBe('b [a*]');
  expect(play.shell.dialogs.boxes).toEqual([]);
});

test.each([
  ['attach, then detach', ['attachTab', 'detachTab']],
  ['detach, then attach', ['detachTab', 'attachTab']],
])('one drop on another window can send two requests: %s', async (_order, requests) => {
  const play = playWindows();
  await play.open('a b');
  await play.open('c');
  play.shell.pointerAt = { x: 900, y: 100 };
  const { id } = play.page('b');
  const send = {
    attachTab: () => play.shell.ask(play.page('c'), 'attachTab', id, 1),
    detachTab: () => play.shell.ask(play.page('b'), 'detachTab', id, { offsetX: 5, offsetY: 5 }),
  };
  await Promise.all(requests.map(name => send[name as keyof typeof send]()));
  expect(play.strips()).toBe('[a] | c [b]');
});

test.each([
  [rect(0, 0, 800, 600), rect(800, 290, 800, 600)],
  // On a smaller screen all windows may be this large.
  [rect(1920, 0, 1919, 1039), rect(480, 260, 1440, 780)],
])('a tab let go on the desktop beside a window at %o gets one at %o', async (from, expected) => {
  const play = playWindows();
  const frame = await play.open('a b');
  frame.win.place(from);
  play.shell.pointerAt = { x: 1000, y: 300 };
  const { id } = play.page('b');
  const drop = () => play.shell.ask(play.page('a'), 'detachTab', id, { offsetX: 200, offsetY: 10 });
  await Promise.all([drop(), drop()]);
  expect(play.strips()).toBe('[a] | [b]');
  expect(play.shell.windows).toMatchObject([{ normal: from }, { visible: true, current: 'normal', normal: expected }]);
});

test.each([
  ['on the desktop', { x: 1000, y: 300 }, 'normal', rect(1000, 300, 800, 600)],
  ['on itself', { x: 500, y: 300 }, 'normal', rect(0, 0, 800, 600)],
  ['while it is full screen', { x: 1000, y: 300 }, 'fullscreen', rect(0, 0, 800, 600)],
] as const)('the only tab of a window, dropped %s', async (_where, point, state, expected) => {
  const play = playWindows();
  const frame = await play.open('a');
  frame.win.place(rect(0, 0, 800, 600));
  frame.win.setState(state);
  await play.shell.ask(play.page('a'), 'detachTab', play.page('a').id, { ...point, offsetX: 0, offsetY: 0 });
  expect(play.shell.windows).toMatchObject([{ normal: expected, current: state }]);
});

test.each([
  [rect(100, 100, 1200, 800), rect(128, 128, 1200, 800)],
  [rect(1000, 300, 1200, 800), rect(720, 240, 1200, 800)],
  [rect(0, 0, 1919, 1039), rect(28, 28, 1440, 780)],
])('from a window at %o, the menu of a tab opens one at %o', async (from, expected) => {
  const play = playWindows();
  const frame = await play.open('a b');
  frame.win.place(from);
  await play.shell.ask(play.page('a'), 'detachTab', play.page('b').id, undefined);
  expect(play.shell.windows[1]?.normal).toEqual(expected);
  await play.shell.ask(play.page('a'), 'detachTab', play.page('a').id, undefined);
  expect(play.strips()).toBe('[a] | [b]');
});

test('a tab beside its window', async () => {
  const play = playWindows();
  await play.open('a b');
  await play.shell.ask(play.page('a'), 'tabSideBySide', play.page('a').id);
  await play.shell.ask(play.page('a'), 'tabSideBySide', play.page('a').id);
  expect(play.strips()).toBe('[b] | [a]');
  expect(play.shell.windows.map(({ normal }) => normal)).toEqual([rect(0, 0, 960, 1040), rect(960, 0, 960, 1040)]);
});

test('windows are tiled from the current one on, and cascaded with it in front when they are too many', async () => {
  const play = playWindows();
  for (const title of ['a', 'b', 'c']) await play.open(title);
  const places = () => play.shell.windows.map(({ normal }) => normal);
  await play.shell.ask(play.page('b'), 'arrangeWindows', 'tileH');
  expect(places()).toEqual([rect(0, 520, 960, 520), rect(0, 0, 960, 520), rect(960, 0, 960, 1040)]);

  for (const title of ['d', 'e']) await play.open(title);
  await play.shell.ask(play.page('b'), 'arrangeWindows', 'tileV');
  expect(places()[1]).toEqual(rect(0, 0, 1344, 780));
  play.windows.openFromExplorer(['/f.pdf']);
  expect(play.page('b').lastTold('onOpenPaths')).toEqual([['/f.pdf']]);
});

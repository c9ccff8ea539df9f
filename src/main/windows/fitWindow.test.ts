import { expect, test } from 'vitest';
import { playWindows } from '../../../test/playWindows';
import type { Rect, WindowState } from '../shell/shell';

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height });
const screen = (bounds: Rect, workArea: Rect) => ({ bounds, workArea, primary: bounds.x === 0, scale: 1 });
const SCREENS = [
  screen(rect(0, 0, 1920, 1080), rect(0, 0, 1920, 1040)),
  screen(rect(1920, 0, 1280, 1024), rect(1920, 24, 1280, 1000)),
];

type Request = [name: string, ...values: unknown[]];
const fit = (...change: unknown[]): Request => ['fitWindow', ...change];
const CENTER: Request = ['centerWindow'];

test.each<[string, Rect, WindowState, Request[], Rect, WindowState?]>([
  ['a little', rect(100, 100, 1200, 800), 'normal', [fit(60.4, -20)], rect(100, 100, 1260, 780)],
  ['too small', rect(100, 100, 1200, 800), 'normal', [fit(-5000, -5000)], rect(100, 100, 760, 500)],
  ['too large', rect(100, 100, 1200, 800), 'normal', [fit(5000, 400)], rect(0, 0, 1920, 1040)],
  ['on the second screen', rect(2300, 600, 800, 600), 'normal', [fit(400, 0)], rect(2000, 424, 1200, 600)],
  ['out of its maximised state', rect(0, 0, 1920, 1040), 'maximized', [fit(-720, 0)], rect(0, 0, 1200, 1040), 'normal'],
  ['full screen', rect(0, 0, 900, 600), 'fullscreen', [fit(9, 9), CENTER], rect(0, 0, 900, 600)],
  ['in the task bar', rect(0, 0, 900, 600), 'minimized', [fit(9, 9), CENTER], rect(0, 0, 900, 600)],
  [
    'by no number',
    rect(0, 0, 900, 600),
    'normal',
    [fit(Number.NaN, 9), fit(null, 9), fit('9', 9)],
    rect(0, 0, 900, 600),
  ],
  ['centred', rect(2000, 0, 800, 600), 'normal', [CENTER], rect(2160, 224, 800, 600)],
  ['maximised, not centred', rect(0, 0, 900, 600), 'maximized', [CENTER], rect(0, 0, 900, 600)],
  [
    'each from what the one before left',
    rect(0, 0, 900, 600),
    'normal',
    [fit(50, 0), fit(50, 0), CENTER],
    rect(460, 220, 1000, 600),
  ],
])('a window is fitted: %s', async (_case, from, state, requests, expected, then = state) => {
  const play = playWindows();
  play.shell.screenList = SCREENS;
  const { win } = await play.open('a');
  win.place(from);
  win.setState(state);
  await Promise.all(requests.map(request => play.shell.ask(play.page('a'), ...request)));
  expect([win.normal, win.current]).toEqual([expected, then]);
});

test.each(['is shown', 'is closed'])('a page waits until its hidden window %s', async end => {
  const play = playWindows();
  const win = play.windows.createFrame({}, true);
  const page = play.windows.firstContents(win);
  if (!page) throw new Error('the window has no page');
  let told = false;
  const shown = play.shell.ask(page, 'windowShown').then(() => {
    told = true;
  });
  await play.settle();
  expect(told).toBe(false);
  if (end === 'is shown') await play.windows.release(win);
  else win.destroy();
  await shown;
  await play.shell.ask(page, 'windowShown');
});

import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { testWith } from '../../../../test/testWith';
import type { Event } from '../../../shared/signal';
import type { Dialogs, Shell, ShellWindow, View } from '../shell';
import { findBrowser } from './browser/findBrowser';
import { startAhead } from './browser/startAhead';
import { startShell } from './chromiumShell';
import type { ChromiumView } from './chromiumView';

const folder = mkdtempSync(join(tmpdir(), 'ostrel-shell-'));
const BOUNDS = { x: 60, y: 40, width: 900, height: 620 };
const PAGE = '<!doctype html><title>page</title><script src="/page.js"></script>';
const SCRIPT = 'function calcul() { for (;;); }';
let shell: Shell;

beforeAll(async () => {
  const pages = join(folder, 'pages');
  cpSync(join(import.meta.dirname, '../../../renderer/public'), pages, { recursive: true });
  writeFileSync(join(pages, 'page.html'), PAGE);
  writeFileSync(join(pages, 'page.js'), SCRIPT);
  ({ shell } = await startShell({
    ahead: await startAhead({ profile: folder, headless: true }),
    profile: folder,
    pages: { folder: pages },
    patience: 500,
    dialogs: () => ({}) as Dialogs,
  }));
});

afterAll(async () => {
  await shell?.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

const next = <Values extends unknown[]>(event: Event<Values>) =>
  new Promise<Values>(resolve => {
    const off = event((...values) => {
      off();
      resolve(values);
    });
  });
const session = async (view: View) => (await (view as ChromiumView).page).session;
const run = async (view: View, expression: string) =>
  (await (await session(view)).send('Runtime.evaluate', { expression })).result.value;

async function openWindow(watch: (view: View) => void = () => {}, desk = shell): Promise<[ShellWindow, View]> {
  const window = desk.createWindow({ bounds: BOUNDS, minimum: { width: 760, height: 500 } });
  const view = desk.createView();
  watch(view);
  window.add(view);
  window.show(view);
  window.reveal();
  const loaded = next(view.onLoaded);
  view.load('page', { reprise: '1' });
  await loaded;
  return [window, view];
}

test('a page that wants to leave stays, and a window that should close only asks', async () => {
  const [window, view] = await openWindow();
  let asked = 0;
  window.onCloseAsked(() => asked++);
  await run(view, 'location.href = "/blank.html"');
  await run(view, 'location.reload()');
  const closeAsked = next(window.onCloseAsked);
  (await session(view)).tell('Page.close');
  await closeAsked;
  expect(asked).toBe(1);
  expect(await run(view, 'location.pathname + new URLSearchParams(location.search).get("reprise")')).toBe(
    '/page.html1',
  );

  const closed = next(view.onClosed);
  window.destroy();
  await closed;
  expect([window.alive, view.alive]).toEqual([false, false]);
});

test('a page that hangs names its script and can be closed; ended and loaded again, it is the same view', async () => {
  // On a busy computer a page may seem to hang before it does.
  let hangs = false;
  const [window, view] = await openWindow(view => {
    view.onUnresponsive(() => (hangs = true));
    view.onResponsive(() => (hangs = false));
  });
  const [, other] = await openWindow();
  await expect.poll(() => hangs).toBe(false);
  run(view, 'calcul()').catch(() => {});
  await expect.poll(() => hangs).toBe(true);
  expect(await view.callStack(5000)).toMatch(/at calcul \(http:\/\/ostrel\.localhost\/page\.js:1:\d+\)/);
  expect(await run(other, '1 + 1')).toBe(2);
  const closeAsked = next(window.onCloseAsked);
  (await session(view)).tell('Page.close');
  await closeAsked;

  const gone = next(view.onGone);
  view.kill();
  await gone;
  const loaded = next(view.onLoaded);
  view.load('page');
  await loaded;
  expect(await run(view, '1 + 1')).toBe(2);
  const failed = next(view.onLoadFailed);
  view.load('missing');
  expect(await failed).toEqual([expect.stringContaining('net::ERR')]);
});

test('full screen ends with the view that had it, and the window is as it was before', async () => {
  const [window] = await openWindow();
  const [, next] = await openWindow();
  window.setState('maximized');
  window.setState('fullscreen');
  expect(await window.state()).toBe('fullscreen');
  window.add(next);
  window.show(next);
  expect([await window.state(), await window.normalBounds()]).toEqual(['maximized', BOUNDS]);
});

test('a view that moves to another window keeps its page, and the window its place', async () => {
  const [window, view] = await openWindow();
  const born = await run(view, 'performance.timeOrigin');
  window.setState('maximized');
  expect(await window.bounds()).toEqual((await shell.screens())[0]?.workArea);
  expect(await window.normalBounds()).toEqual(BOUNDS);
  const [other] = await openWindow();
  other.add(view);
  other.show(view);
  other.place({ ...BOUNDS, x: 300 });
  expect(await other.bounds()).toEqual({ ...BOUNDS, x: 300 });
  expect(await run(view, 'performance.timeOrigin')).toBe(born);

  const resized = next(other.onResized);
  other.place({ x: 0, y: 0, width: 600, height: 300 });
  await resized;
  await expect.poll(other.bounds).toEqual({ x: 0, y: 0, width: 760, height: 500 });
});

test('what a page opens by itself is closed', async () => {
  const [, view] = await openWindow();
  const { browser } = (await session(view)).connection;
  const open = new Set<string>();
  let opened = 0;
  browser.on('Target.targetCreated', ({ targetInfo }) => {
    open.add(targetInfo.targetId);
    opened++;
  });
  browser.on('Target.targetDestroyed', ({ targetId }) => open.delete(targetId));
  await (await session(view)).send('Runtime.evaluate', { expression: 'void open("/blank.html")', userGesture: true });
  await expect.poll(() => opened > 0 && open.size).toBe(0);
});

test('a first start that was cut short leaves the app among the browser’s tabs, and the next page still has its window', async () => {
  const [, view] = await openWindow();
  const { browser } = (await session(view)).connection;
  const manifestId = `${new URL((await run(view, 'location.href')) as string).origin}/`;
  await browser.send('PWA.changeAppUserSettings', { manifestId, displayMode: 'browser' as 'standalone' });
  const [, other] = await openWindow();
  expect(await run(other, 'matchMedia("(display-mode: browser)").matches')).toBe(false);
});

test('a browser that has lost what it knew of the app gets it anew', async () => {
  const profile = join(folder, 'lost');
  const app = 'boohmopiemjmifapfhkacdleopkaibla';
  mkdirSync(join(profile, 'navigateur/Default/Web Applications/Manifest Resources', app), { recursive: true });
  const { shell: mended, firstPage } = await startShell({
    ahead: await startAhead({ profile, headless: true }),
    profile,
    pages: { folder: join(folder, 'pages') },
    dialogs: () => ({}) as Dialogs,
  });
  onTestFinished(() => mended.stop());
  await firstPage;
});

test('whoever uninstalls the app closes its pages; the next one finds it installed anew', async () => {
  const [window, view] = await openWindow();
  const { browser } = (await session(view)).connection;
  const manifestId = `${new URL((await run(view, 'location.href')) as string).origin}/`;
  const closed = next(view.onClosed);
  browser.tell('PWA.uninstall' as 'PWA.openCurrentPageInApp', { manifestId });
  await closed;
  expect([window.alive, shell.ending]).toEqual([false, false]);
  const [, other] = await openWindow();
  expect(await run(other, 'matchMedia("(display-mode: browser)").matches')).toBe(false);
});

test('the browser rests without a page, and windows tell of one that dies under them', async () => {
  const profile = join(folder, 'background');
  const pages = { folder: join(folder, 'pages') };
  const dialogs = () => ({}) as Dialogs;
  const ahead = await startAhead({ profile, headless: true, inBackground: true });
  const { shell: resting } = await startShell({ ahead, profile, pages, restAfter: 50, dialogs });
  onTestFinished(() => resting.stop());
  const browserFolder = join(profile, 'navigateur');
  expect(existsSync(browserFolder)).toBe(false);
  const lost: string[] = [];
  resting.onLost(reason => lost.push(reason));
  const browserOf = async (view: View) => (await session(view)).connection.browser;

  const [window, view] = await openWindow(() => {}, resting);
  const first = await browserOf(view);
  window.setTitle('Salaires.pdf');
  await expect.poll(() => run(view, 'document.title')).toBe('Salaires.pdf');
  window.destroy();
  await expect.poll(() => first.ended).toBe(true);
  expect(readFileSync(join(browserFolder, 'Default', 'History'), 'latin1')).not.toContain('Salaires.pdf');
  const [other, next] = await openWindow(() => {}, resting);
  expect([resting.ending, lost]).toEqual([false, []]);

  (await browserOf(next)).tell('Browser.crash' as 'Browser.close');
  await expect.poll(() => other.alive).toBe(false);
  expect([resting.ending, lost.length]).toEqual([true, 1]);
  const [, last] = await openWindow(() => {}, resting);
  expect([await run(last, '1 + 1'), resting.ending]).toEqual([2, false]);
});

testWith.scripts('a page whose memory is full ends, and does not stand still', async () => {
  const profile = join(folder, 'small');
  const browser = join(folder, 'small browser');
  const start = `exec '${findBrowser(process.env)}' "$@" --js-flags=--max-old-space-size=64`;
  writeFileSync(browser, `#!/bin/sh\n${start}\n`, { mode: 0o755 });
  vi.stubEnv('OSTREL_BROWSER', browser);
  onTestFinished(() => void vi.unstubAllEnvs());
  const { shell: small } = await startShell({
    ahead: await startAhead({ profile, headless: true }),
    profile,
    pages: { folder: join(folder, 'pages') },
    dialogs: () => ({}) as Dialogs,
  });
  onTestFinished(() => small.stop());
  const [, view] = await openWindow(() => {}, small);
  const gone = next(view.onGone);
  run(view, 'for (const all = []; ; ) all.push(Array(1000).fill(0.5))').catch(() => {});
  await gone;
});

const ownAddress = Object.values(networkInterfaces())
  .flat()
  .find(each => each && !each.internal && each.family === 'IPv4')?.address;

test.runIf(ownAddress)('no page calls another machine', async () => {
  const [, view] = await openWindow();
  const machine = createSocket('udp4').bind(0);
  await once(machine, 'listening');
  let called = false;
  machine.on('message', () => {
    called = true;
  });
  const call = `new Promise(async done => {
    const call = new RTCPeerConnection({ iceServers: [{ urls: 'stun:${ownAddress}:${machine.address().port}' }] });
    call.onicegatheringstatechange = () => call.iceGatheringState === 'complete' && done();
    call.createDataChannel('');
    await call.setLocalDescription();
  })`;
  await (await session(view)).send('Runtime.evaluate', { expression: call, awaitPromise: true });
  machine.close();
  expect(called).toBe(false);
});

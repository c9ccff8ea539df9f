import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WindowLook } from './windowArranger';

/** Under `npm run windows` alone there is a second desktop, on which these windows are in nobody's way. */
const hasDesktops = process.env.LINUX_PROGRAMS !== undefined;
const OPEN = 0x8000;
const WM_NCRBUTTONUP = 0xa5;
const HTCAPTION = 2;
const WM_LBUTTONDBLCLK = 0x203;
const SWP_NOZORDER = 4;
const [GW_HWNDFIRST, GW_HWNDNEXT, GW_OWNER] = [0, 2, 4];
const GWL_EXSTYLE = -20;
const WS_EX_APPWINDOW = 0x40000;
const DESKTOP_ALL_ACCESS = 0x1ff;

test.runIf(hasDesktops)('the windows of the browser stand as its pages are wanted, without its menus', async () => {
  const browser = spawn('explorer.exe', [
    '/desktop=tests,1024x768,null',
    process.execPath,
    join(import.meta.dirname, '../../../../../test/fakeBrowser.mjs'),
  ]);
  const [ids] = await once(browser.stdout, 'data');
  const [maker = 0, thread = 0] = String(ids).split(' ').map(Number);
  onTestFinished(() => void process.kill(maker));

  const { default: koffi } = await import('koffi');
  const system = koffi.load('user32.dll');
  const desktop = system.func('intptr_t OpenDesktopW(str16, uint32, bool, uint32)')(
    'tests',
    0,
    false,
    DESKTOP_ALL_ACCESS,
  );
  system.func('bool SetThreadDesktop(intptr_t)')(desktop);
  const tellThread = system.func('bool PostThreadMessageW(uint32, uint32, uintptr_t, intptr_t)');
  const user32 = await import('./user32');
  const { getWindow, isVisible, titleOf } = user32;

  const { DesktopWindows } = await import('./desktopWindows');
  const windows = new DesktopWindows();
  user32.sendTimes(10);
  const listening = setInterval(() => windows.listen());
  onTestFinished(() => clearInterval(listening));

  async function open() {
    const caught = windows.catchNext(maker, 5000);
    tellThread(thread, OPEN, 0, 0);
    const handle = (await caught) ?? 0;
    await vi.waitUntil(() => !isVisible(handle));
    return handle;
  }
  const [page, dialog, next] = [await open(), await open(), await open()];
  /** From the front to the back. */
  function stack() {
    const all = [getWindow(page, GW_HWNDFIRST)];
    for (let window = all[0]; window; window = getWindow(window, GW_HWNDNEXT)) all.push(window);
    return all.slice(1).filter(isVisible);
  }
  expect(stack()).toEqual([]);

  const look: WindowLook = {
    title: 'Bilan à jour.pdf',
    maximized: false,
    alwaysOnTop: false,
    owner: null,
    isQuiet: false,
  };
  windows.show(page, look, null);
  windows.show(dialog, { ...look, title: 'Ouvrir', owner: page }, null);
  windows.coverMenus(page, { buttons: 180, height: 40, scale: 1.5, color: 0x0d182c });
  await expect.poll(stack).toHaveLength(3);
  const [cover = 0] = user32.windowsOf(process.pid).filter(isVisible);
  expect(stack()).toEqual([dialog, cover, page]);
  // What belongs to another window has no button in the task bar, unless it asks for one.
  expect([dialog, cover].map(window => getWindow(window, GW_OWNER))).toEqual([page, page]);
  expect(user32.getWindowLong(dialog, GWL_EXSTYLE) & WS_EX_APPWINDOW).toBe(0);

  // The browser writes its own title, and the user moves the window.
  user32.setWindowText(page, 'Ostrel PDF');
  await expect.poll(() => titleOf(page)).toBe('Bilan à jour.pdf');
  user32.setWindowPos(page, 0, 300, 200, 640, 480, SWP_NOZORDER);
  const { right, top } = user32.contentOf(page);
  const left = right - 180 * 1.5;
  await expect.poll(() => user32.contentOf(cover)).toEqual({ left, top: top + 6, right: left + 63, bottom: top + 60 });

  const rightClicked = vi.fn();
  windows.onTitleBarRightClicked(rightClicked);
  system.func('bool SetCursorPos(int, int)')(right - 300, top + 30);
  user32.postMessage(page, WM_NCRBUTTONUP, HTCAPTION, 0);
  const [closed] = await once(browser.stdout, 'data');
  expect(String(closed)).toBe('menu closed: 0\n');
  expect(rightClicked.mock.calls).toEqual([[page, { x: (640 - 8 - 300) / 1.5, y: 20 }]]);

  user32.postMessage(cover, WM_LBUTTONDBLCLK, 0, 0);
  await vi.waitUntil(() => user32.isMaximized(page));
  // Another tab comes in its place.
  windows.show(next, { ...look, maximized: true }, page);
  windows.hide(page);
  windows.change(dialog, { ...look, owner: next });
  await expect.poll(stack).toEqual([dialog, next]);
  expect(user32.isMaximized(next)).toBe(true);
  await vi.waitUntil(() => !user32.isMaximized(page));

  // The program of a dialog above it has crashed.
  system.func('bool EnableWindow(intptr_t, bool)')(next, false);
  const { releaseOwner } = await import('../../../tools/releaseOwner');
  await releaseOwner(String(next));
  expect(system.func('bool IsWindowEnabled(intptr_t)')(next)).toBe(true);
});

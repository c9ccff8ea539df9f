/*
 * Checks how a page start reports flags, errors, failure and readiness. Each case imports a fresh
 * copy of the start module under fake timers, fires events at the window, and reads what the
 * stubbed `desktop` was called with. The stub is shared by the cases, so its calls are cleared
 * after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const desktop = { logError: vi.fn(), interfaceReady: vi.fn(), interfaceFailed: vi.fn() };
let listening: AbortController;

/** Each case is a page of its own, with the listeners that it adds to the window. */
async function loadPage(address = '/interface.html') {
  history.replaceState(null, '', address);
  listening = new AbortController();
  // Bound before the spy is set, or the mock would end up calling itself.
  const add = window.addEventListener.bind(window);
  vi.spyOn(window, 'addEventListener').mockImplementation((type: string, listener: unknown) =>
    add(type, listener as EventListener, { signal: listening.signal }),
  );
  // The module reads the address and adds its listeners while it loads; a cached copy would do
  // neither again.
  vi.resetModules();
  return import('./startUp');
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('desktop', desktop);
});
afterEach(() => {
  // Listeners of an earlier copy would otherwise log the next case's errors a second time.
  listening.abort();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.clearAllMocks();
});

const fail = (message: string, more: ErrorEventInit = {}) =>
  window.dispatchEvent(new ErrorEvent('error', { message, ...more }));

test.each([
  ['/interface.html', false, false],
  ['/interface.html?sans-echec&reprise=1', true, true],
])('the flags of %s', async (address, safeStart, afterFailure) => {
  const page = await loadPage(address);
  expect([page.safeStart, page.afterFailure]).toEqual([safeStart, afterFailure]);
});

test('an error is reported with its stack and its place', async () => {
  await loadPage();
  const error = Object.assign(new TypeError('x is null'), { stack: 'TypeError: x is null\n    at f (a.js:1:2)' });
  fail('Uncaught TypeError: x is null', { error, filename: 'a.js', lineno: 1, colno: 2 });
  // Without a file name or a stack there is no `detail` key at all.
  fail('Script error.');
  window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: { code: 5 } }));
  expect(desktop.logError.mock.calls).toEqual([
    [{ source: 'interface', message: 'TypeError: x is null', detail: '    at f (a.js:1:2)\na.js:1:2' }],
    [{ source: 'interface', message: 'Script error.' }],
    [{ source: 'interface (promesse)', message: '{"code":5}' }],
  ]);
});

test('a page that shows nothing after an error is given up, with the first error as reason', async () => {
  await loadPage();
  fail('ResizeObserver loop completed with undelivered notifications.');
  window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'x' }));
  // Neither event starts the countdown: the first is ignored, the second only logged.
  expect(vi.getTimerCount()).toBe(0);
  fail('un');
  vi.advanceTimersByTime(9000);
  // At 9 of 10 seconds, this must neither restart the wait nor replace the reason.
  fail('deux');
  expect(desktop.interfaceFailed).not.toHaveBeenCalled();
  vi.advanceTimersByTime(60_000);
  expect(desktop.interfaceFailed.mock.calls).toEqual([['erreur au démarrage de l’interface : un']]);
});

test('a page that shows its first screen is ready, once, whatever happened before and after', async () => {
  const page = await loadPage();
  fail('un');
  page.interfaceShown();
  page.interfaceShown();
  // Still logged, but once the screen has shown no countdown starts.
  fail('deux');
  vi.advanceTimersByTime(60_000);
  expect(desktop.interfaceReady).toHaveBeenCalledTimes(1);
  expect(desktop.interfaceFailed).not.toHaveBeenCalled();
  expect(desktop.logError).toHaveBeenCalledTimes(2);
});

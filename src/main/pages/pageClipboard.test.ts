import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { pageClipboardMembers } from '../../bridge/pageClipboard';
import { reserveArray } from '../largeArrays';
import { serve } from '../shell/serve';
import { createPageClipboard } from './pageClipboard';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pdf = new Uint8Array([37, 80, 68, 70]);

function start() {
  const shell = new FakeShell();
  const handlers = createPageClipboard();
  serve(shell, pageClipboardMembers, handlers);
  const page = shell.createView();
  return {
    handlers,
    page,
    ask: (name: keyof typeof pageClipboardMembers, ...values: unknown[]) => shell.ask(page, name, ...values),
  };
}

test('pages and outcome reach those who asked before and those who ask later', async () => {
  const { ask } = start();
  const early = [ask('pageClipGet', 'a'), ask('pageClipGet', 'a'), ask('pageClipOutcome', 'a')];
  await vi.advanceTimersByTimeAsync(19_000);
  await ask('pageClipPut', 'a', pdf);
  await ask('pageClipDone', 'a', true);
  expect(await Promise.all(early)).toEqual([pdf, pdf, 'move']);
  expect(await ask('pageClipGet', 'a')).toBe(pdf);
  await ask('pageClipDone', 'b', 'yes');
  expect(await ask('pageClipOutcome', 'b')).toBe('copy');
});

test.each([
  ['pageClipGet', 20_000],
  ['pageClipOutcome', 60_000],
] as const)('%s is answered null after %i ms, and nothing goes on', async (name, limit) => {
  const { ask } = start();
  const answered = vi.fn();
  void ask(name, 'a').then(answered);
  await vi.advanceTimersByTimeAsync(limit - 1);
  expect(answered).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(answered).toHaveBeenCalledWith(null);
  await vi.advanceTimersByTimeAsync(120_000 - limit);
  expect(vi.getTimerCount()).toBe(0);
});

test('after two minutes the pages of a drag are gone, from the memory too', async () => {
  const { ask } = start();
  const pages = reserveArray(1 << 20);
  await ask('pageClipPut', 'a', pages);
  await vi.advanceTimersByTimeAsync(119_999);
  expect(await ask('pageClipGet', 'a')).toHaveLength(1 << 20);
  await vi.advanceTimersByTimeAsync(1);
  expect(pages).toHaveLength(0);
  expect(vi.getTimerCount()).toBe(0);
});

test('a page that has gone no longer waits', async () => {
  const { handlers, page } = start();
  const gone = new AbortController();
  const waiting = handlers.pageClipOutcome?.({ view: page, signal: gone.signal }, 'a');
  expect(vi.getTimerCount()).toBe(2);
  gone.abort();
  expect(await waiting).toBeNull();
  expect(vi.getTimerCount()).toBe(1);
});

test('what is no token or no PDF is not kept', async () => {
  const { ask } = start();
  for (const token of ['a'.repeat(101), 5, null]) {
    await ask('pageClipPut', token, pdf);
    expect([await ask('pageClipGet', token), await ask('pageClipOutcome', token)]).toEqual([null, null]);
  }
  await ask('pageClipPut', 'a', 'text');
  expect(vi.getTimerCount()).toBe(0);
});

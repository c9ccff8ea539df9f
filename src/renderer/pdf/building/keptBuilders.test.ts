import { afterEach, expect, test, vi } from 'vitest';
import { orderFromKept } from './keptBuilders';

afterEach(() => void vi.useRealTimers());

test('a file that holds its worker for ever fails, and one that goes on telling its steps does not', async () => {
  vi.useFakeTimers();
  const started: FakeWorker[] = [];
  class FakeWorker {
    onmessage = (_: { data: object }) => {};
    terminate = vi.fn();
    constructor() {
      started.push(this);
    }
    postMessage() {}
  }
  vi.stubGlobal('Worker', FakeWorker);
  const failed = vi.fn();
  orderFromKept([], { type: 'count', password: undefined }, {}).catch(failed);
  await vi.advanceTimersByTimeAsync(590_000);
  started[0]?.onmessage({ data: { type: 'ask', id: 1, name: 'onStep', values: [''] } });
  await vi.advanceTimersByTimeAsync(590_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(String(failed.mock.lastCall)).toContain('trop de temps');
  expect(started[0]?.terminate).toHaveBeenCalled();
});

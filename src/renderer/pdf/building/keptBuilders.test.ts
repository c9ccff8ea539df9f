import { afterEach, expect, test, vi } from 'vitest';
import { orderFromKept } from './keptBuilders';

afterEach(() => void vi.useRealTimers());

test('a file that holds its worker for ever fails, and one that goes on telling its steps does not', async () => {
  vi.useFakeTimers();
  const started: FakeWorker[] = [];
  class FakeWorker extends EventTarget {
    terminate = vi.fn();
    constructor() {
      super();
      started.push(this);
    }
    postMessage() {}
  }
  vi.stubGlobal('Worker', FakeWorker);
  const failed = vi.fn();
  orderFromKept([], { type: 'count', password: undefined }, {}).catch(failed);
  await vi.advanceTimersByTimeAsync(590_000);
  started[0]?.dispatchEvent(new MessageEvent('message', { data: { type: 'step', text: '' } }));
  await vi.advanceTimersByTimeAsync(590_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(String(failed.mock.lastCall)).toContain('trop de temps');
  expect(started[0]?.terminate).toHaveBeenCalled();
});

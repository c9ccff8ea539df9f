import { afterEach, expect, test, vi } from 'vitest';
import { orderFromKept } from './keptBuilders';

afterEach(() => void vi.useRealTimers());

test('a file that holds its worker for ever fails, and one that goes on telling its steps does not', async () => {
  vi.useFakeTimers();
  const worker = Object.assign(new EventTarget(), { postMessage() {}, terminate: vi.fn() });
  vi.stubGlobal('Worker', function Worker() {
    return worker;
  });
  const failed = vi.fn();
  orderFromKept([], { type: 'count' }, {}).catch(failed);
  await vi.advanceTimersByTimeAsync(590_000);
  worker.dispatchEvent(new Event('message'));
  await vi.advanceTimersByTimeAsync(590_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(String(failed.mock.lastCall)).toContain('trop de temps');
  expect(worker.terminate).toHaveBeenCalled();
});

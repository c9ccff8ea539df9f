import { expect, onTestFinished, test, vi } from 'vitest';
import { afterTyping } from './afterTyping';

test('answers are drawn once nobody types into a field any more, and at once where nobody does', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const [work, left] = [vi.fn(), vi.fn()];
  afterTyping(work);
  expect(work).toHaveBeenCalledOnce();

  const field = Object.assign(document.createElement('input'), { className: 'field-control' });
  document.body.append(field);
  onTestFinished(() => field.remove());
  field.focus();
  afterTyping(work);
  afterTyping(left)();
  for (let key = 0; key < 5; key++) {
    vi.advanceTimersByTime(300);
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  }
  expect(work).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1000);
  expect(work).toHaveBeenCalledTimes(2);
  expect(left).not.toHaveBeenCalled();

  const done: string[] = [];
  afterTyping(() => done.push('first'));
  field.blur();
  afterTyping(() => done.push('last'));
  expect(done).toEqual(['first', 'last']);
});

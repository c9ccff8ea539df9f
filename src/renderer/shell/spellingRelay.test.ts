import { expect, test, vi } from 'vitest';
import type { Line } from '../../bridge/line';
import { relaySpelling } from './spellingRelay';

test('every question about a word is answered once, by the speller given last', async () => {
  const listeners = new Map<string, (...values: unknown[]) => void>();
  const message = vi.fn();
  const setSpellMenu = relaySpelling({
    message,
    on: (name, listener) => {
      expect(listeners.has(name)).toBe(false);
      listeners.set(name, listener);
      return () => {};
    },
  } as Partial<Line> as Line);
  const ask = async (...values: unknown[]) => {
    message.mockClear();
    listeners.get('spellAt')?.(...values);
    await vi.waitFor(() => expect(message).toHaveBeenCalled());
    return message.mock.calls;
  };
  const speller = (word: string) => ({
    at: vi.fn(async () => ({ word, suggestions: [] })),
    replace: vi.fn(),
    add: vi.fn(),
  });
  const [first, last] = [speller('premier'), speller('dernier')];

  expect(await ask(1, 10, 20)).toEqual([['spellAnswer', [1, null]]]);
  setSpellMenu(first);
  setSpellMenu(last);
  expect(await ask(2, '10', 20)).toEqual([['spellAnswer', [2, { word: 'dernier', suggestions: [] }]]]);
  expect(last.at).toHaveBeenCalledWith(10, 20);
  listeners.get('spellReplace')?.(12);
  listeners.get('spellAdd')?.();
  expect(last.replace).toHaveBeenCalledWith('12');
  expect(last.add).toHaveBeenCalledOnce();

  last.at.mockRejectedValue(new Error('no word list'));
  expect(await ask(3, 0, 0)).toEqual([['spellAnswer', [3, null]]]);
});

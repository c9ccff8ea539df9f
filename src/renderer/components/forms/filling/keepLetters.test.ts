import { expect, onTestFinished, test, vi } from 'vitest';
import { keepLetters } from './keepLetters';

test.each([
  ['a letter', '<input class="field-control">', { key: 'é' }, 0],
  ['Tab', '<input class="field-control">', { key: 'Tab' }, 1],
  ['a shortcut', '<textarea class="field-control"></textarea>', { key: 's', ctrlKey: true }, 1],
  ['the tick of a box', '<input type="checkbox" class="field-control">', { key: ' ' }, 1],
  ['a letter elsewhere', '<input>', { key: 'a' }, 1],
])('%s is heard around its field as often as needed', (_, html, key, times) => {
  const host = document.body.appendChild(document.createElement('div'));
  host.innerHTML = html;
  const listening = new AbortController();
  onTestFinished(() => {
    listening.abort();
    host.remove();
  });
  keepLetters(listening.signal);
  const heard = vi.fn();
  host.addEventListener('keydown', heard);
  host.firstElementChild?.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true }));
  expect(heard).toHaveBeenCalledTimes(times);
});

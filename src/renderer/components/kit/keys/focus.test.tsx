import { expect, test } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { selectOnEntry } from './focus';

test('a field selects its text for whoever enters it, not for who comes back from another window', () => {
  const host = draw(playWindow().app, <input defaultValue="Budget" onFocus={selectOnEntry} />);
  const field = host.querySelector('input') as HTMLInputElement;
  const selected = () => field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0);
  field.focus();
  expect(selected()).toBe('Budget');

  field.setSelectionRange(6, 6);
  field.dispatchEvent(new FocusEvent('blur'));
  field.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  expect(selected()).toBe('');

  field.blur();
  field.focus();
  expect(selected()).toBe('Budget');
});

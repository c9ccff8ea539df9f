import { expect, vi } from 'vitest';

const topDialog = () => [...document.querySelectorAll('[role=dialog]')].at(-1);

/** Presses a button of the dialog that says this, once it can be pressed. With `typed`, that is in its field first. */
export async function answer(words: string, label: string, typed?: string) {
  const dialog = await vi.waitFor(() => {
    if (!topDialog()?.textContent?.includes(words))
      throw new Error(`no dialog says « ${words} »: ${topDialog()?.textContent}`);
    return topDialog() as Element;
  });
  if (typed !== undefined) await type(dialog.querySelector('input') as HTMLInputElement, typed);
  const button = [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === label);
  if (!button) throw new Error(`« ${words} » has no button « ${label} »`);
  await vi.waitFor(() => expect(button.disabled).toBe(false));
  button.click();
  await new Promise(setImmediate);
}

/** As a keyboard does: React does not hear of a value that is only set. */
export async function type(field: HTMLInputElement, text: string) {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  await new Promise(setImmediate);
}

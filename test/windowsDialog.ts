import { vi } from 'vitest';

const ITS_BUTTON = 0x111;
export const OK = 1;
export const CANCEL = 2;

/** Plays the user of the dialog of Windows that comes next: types a file's name, where it asks for one, and presses a button. */
export async function answerDialog(button: number, name?: string) {
  const { library } = await import('../src/main/tools/windows/calls/library');
  const user32 = library('user32.dll');
  const find = user32.func('intptr_t __stdcall FindWindowW(str16 kind, str16 title)');
  const type = user32.func('int32 __stdcall SetDlgItemTextW(intptr_t window, int field, str16 text)');
  const post = user32.func(
    'int32 __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
  );
  const isThere = user32.func('int32 __stdcall IsWindowVisible(intptr_t window)');
  const dialog = await vi.waitUntil(() => {
    const window = find('#32770', null);
    return isThere(window) && window;
  });
  if (name !== undefined) for (const field of [0x480, 0x47c]) type(dialog, field, name);
  post(dialog, ITS_BUTTON, button, 0);
  await vi.waitUntil(() => !isThere(dialog));
}

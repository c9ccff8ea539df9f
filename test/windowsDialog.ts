import { vi } from 'vitest';

const DIALOG = '#32770';
const ITS_BUTTON = 0x111;
/** The field for a file's name has one number or the other. */
const NAME = [0x480, 0x47c];
export const OK = 1;
export const CANCEL = 2;

/**
 * Plays the user of a dialog that Windows shows for a program of this test: types a file's name, where it asks for one,
 * and presses a button.
 */
export async function answerDialog(button: number, name?: string) {
  const { library } = await import('../src/main/tools/windows/calls/library');
  const user32 = library('user32.dll');
  const next = user32.func('intptr_t __stdcall FindWindowExW(intptr_t, intptr_t before, str16 kind, str16 title)');
  const type = user32.func('int32 __stdcall SetDlgItemTextW(intptr_t window, int32 field, str16 text)');
  const post = user32.func('int32 __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t, intptr_t)');
  const isShown = user32.func('int32 __stdcall IsWindowVisible(intptr_t window)');
  const processOf = user32.func('uint32 __stdcall GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *process)');
  const open = library('kernel32.dll').func('intptr_t __stdcall OpenProcess(uint32 rights, int32, uint32 process)');
  const ask = library('ntdll.dll').func(
    'int32 __stdcall NtQueryInformationProcess(intptr_t process, int32 what, void *facts, uint32 size, void *)',
  );

  /** Other tests have dialogs at the same time. */
  function isOurs(window: number) {
    const id = [0];
    const facts = Buffer.alloc(48);
    processOf(window, id);
    ask(open(0x1000, 0, id[0]), 0, facts, facts.length, null);
    return facts.readUInt32LE(40) === process.pid;
  }
  const dialog = await vi.waitUntil(() => {
    let window = next(0, 0, DIALOG, null);
    while (window && !(isShown(window) && isOurs(window))) window = next(0, window, DIALOG, null);
    return window;
  });
  if (name !== undefined) for (const field of NAME) type(dialog, field, name);
  post(dialog, ITS_BUTTON, button, 0);
  await vi.waitUntil(() => !isShown(dialog));
}

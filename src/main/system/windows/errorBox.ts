import { promisify } from 'node:util';
import koffi from 'koffi';

const show = koffi
  .load('user32.dll')
  .func('int __stdcall MessageBoxW(intptr_t owner, str16 text, str16 title, uint32 look)');

const MB_ICONERROR = 0x10;
const MB_SETFOREGROUND = 0x10000;

/**
 * Windows' own, for when there is no browser to show one. Settles once the user has read it: meanwhile whoever starts the
 * program again gets an answer.
 */
export const showErrorBox = (text: string): Promise<unknown> =>
  promisify(show.async)(0, text, 'Ostrel PDF', MB_ICONERROR | MB_SETFOREGROUND);

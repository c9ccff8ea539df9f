import koffi from 'koffi';

const show = koffi
  .load('user32.dll')
  .func('int __stdcall MessageBoxW(intptr_t owner, str16 text, str16 title, uint32 look)');

const MB_ICONERROR = 0x10;
const MB_SETFOREGROUND = 0x10000;

/** Windows' own, for when there is no browser to show one. It holds up the core until the user has read it. */
export const showErrorBox = (text: string) => void show(0, text, 'Ostrel PDF', MB_ICONERROR | MB_SETFOREGROUND);

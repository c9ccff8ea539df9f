import koffi from 'koffi';

const allow = koffi.load('user32.dll').func('bool __stdcall AllowSetForegroundWindow(uint32 process)');
const ANY_PROCESS = 0xffffffff;

/** Windows lets the program come to the front that the user has just started, and others only if that one allows it. */
export const letOthersToFront = () => void allow(ANY_PROCESS);

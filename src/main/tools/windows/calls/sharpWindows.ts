import { library } from './library';

const setAwareness = library('user32.dll').func('bool __stdcall SetProcessDpiAwarenessContext(intptr_t context)');
const EACH_SCREEN = -4;

/**
 * To be called before anything else of `user32` by a command that shows something: Node.js does not say that it knows
 * screens of more than 100 %, so Windows would enlarge its windows and icons like pictures.
 */
export const drawSharply = () => void setAwareness(EACH_SCREEN);

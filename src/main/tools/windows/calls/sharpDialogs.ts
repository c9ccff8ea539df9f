import koffi from 'koffi';
import { library } from './library';

const CONTEXT = koffi.struct({
  size: 'uint32',
  flags: 'uint32',
  source: 'str16',
  processor: 'uint16',
  language: 'uint16',
  folder: 'str16',
  resource: 'intptr_t',
  program: 'str16',
  module: 'intptr_t',
});
const [kernel32, user32] = [library('kernel32.dll'), library('user32.dll')];
const createContext = kernel32.func('__stdcall', 'CreateActCtxW', 'intptr_t', [koffi.pointer(CONTEXT)]);
const activateContext = kernel32.func('bool __stdcall ActivateActCtx(intptr_t context, _Out_ uintptr_t *before)');

const FOLDER_AND_RESOURCE = 4 | 8;
/** In shell32.dll: it asks for the controls that Windows has had since XP. Node.js would get those of before. */
const PRESENT_CONTROLS = 124;
const NONE = -1;
const PER_MONITOR = -4;

/**
 * Whatever this thread shows from now on looks as in other programs: sharp on each screen, with the controls of today.
 * Before the first window.
 */
export function showSharply() {
  const folder = `${process.env.SystemRoot}\\System32`;
  const source = `${folder}\\shell32.dll`;
  const flags = FOLDER_AND_RESOURCE;
  const context = createContext({ size: koffi.sizeof(CONTEXT), flags, source, folder, resource: PRESENT_CONTROLS });
  if (context !== NONE) activateContext(context, [0]);
  try {
    user32.func('bool __stdcall SetProcessDpiAwarenessContext(intptr_t context)')(PER_MONITOR);
  } catch {
    // Windows before 2017 has no such function.
  }
}

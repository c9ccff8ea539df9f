// The thread that does nothing but listen to Windows, and arranges the windows of the browser.
import { parentPort } from 'node:worker_threads';
import { createAnswerer, type Question, type Reply } from '../../../../shared/workerCalls';
import { DesktopWindows } from './desktopWindows';
import { currentThread, sendTimes } from './user32';
import type { DesktopNews, DesktopOperations } from './windowsArranger';

/** In ms. Until then the core can't end this thread. */
const LONGEST_WAIT = 250;

const windows = new DesktopWindows();
const tell = (told: DesktopNews | Reply) => parentPort?.postMessage(told);
const answer = createAnswerer<DesktopOperations>(
  {
    catchNext: (...values) => windows.catchNext(...values),
    show: async (handle, look, before) => windows.show(handle, look, before),
    hide: async handle => windows.hide(handle),
    change: async (...values) => windows.change(...values),
    coverMenus: async (...values) => windows.coverMenus(...values),
  },
  tell,
);
sendTimes(LONGEST_WAIT);
windows.onMoved(handle => tell({ type: 'moved', handle }));
windows.onTitleBarRightClicked((handle, at) => tell({ type: 'rightClicked', handle, at }));
parentPort?.on('message', (question: Question<DesktopOperations>) => void answer(question));
parentPort?.postMessage(currentThread());

function listen() {
  windows.listen();
  // What the core asks comes in between.
  setImmediate(listen);
}
listen();

import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { Signal } from '../../../../shared/signal';
import { createCaller, type Reply } from '../../../../shared/workerCalls';
import { note } from '../../../journal/journal';
import type { Point } from '../../shell';
import type { WindowArranger } from './windowArranger';

type Operation = 'catchNext' | 'show' | 'hide' | 'change' | 'coverMenus';
export type DesktopOperations = {
  [Name in Operation]: (
    ...values: Parameters<WindowArranger[Name]>
  ) => Promise<Awaited<ReturnType<WindowArranger[Name]>>>;
};
/** What the thread tells unasked. */
export type DesktopNews = { type: 'moved'; handle: number } | { type: 'rightClicked'; handle: number; at: Point };

/** Fails where programs have no windows. */
export async function connectWindows(): Promise<WindowArranger> {
  const { wake } = await import('./user32');
  const worker = new Worker(new URL('./desktopThread.js', import.meta.url));
  // A core that ends doesn't wait for it.
  worker.unref();
  const [id] = (await once(worker, 'message')) as [number];

  const moved = new Signal<[handle: number]>();
  const rightClicked = new Signal<[handle: number, at: Point]>();
  const { call, takeReply, giveUp } = createCaller<DesktopOperations>(question => {
    worker.postMessage(question);
    // The thread waits for Windows alone, so a message doesn't wake it.
    wake(id);
  });
  let runs = true;
  /** Where the first window of the browser isn't found, no other is looked for: each wait would be as long. */
  let finds: boolean | undefined;
  worker.on('message', (told: DesktopNews | Reply) => {
    if (told.type === 'reply') takeReply(told);
    else if (told.type === 'moved') moved.emit(told.handle);
    else rightClicked.emit(told.handle, told.at);
  });
  worker.on('error', ({ message }) => note('AVERT', 'fenêtres', message));
  worker.on('exit', () => {
    runs = false;
    giveUp(new Error('The thread has ended.'));
  });
  const tell = <Name extends keyof DesktopOperations>(name: Name, ...values: Parameters<DesktopOperations[Name]>) => {
    if (runs) call(name, ...values).catch(({ message }) => note('AVERT', 'fenêtres', message));
  };

  return {
    async catchNext(...values) {
      if (!runs || finds === false) return null;
      const handle = await call('catchNext', ...values).catch(() => null);
      finds ??= handle !== null;
      return handle;
    },
    show: (...values) => tell('show', ...values),
    uncover: null,
    hide: handle => tell('hide', handle),
    change: (...values) => tell('change', ...values),
    coverMenus: (...values) => tell('coverMenus', ...values),
    onMoved: moved.on,
    onTitleBarRightClicked: rightClicked.on,
    close: () => void worker.terminate(),
  };
}

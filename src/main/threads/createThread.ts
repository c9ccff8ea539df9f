import { Worker } from 'node:worker_threads';
import { createAnswerer, createCaller, type Functions, type Question, type Reply } from '../../shared/workerCalls';
import { mainLanguage } from '../i18n';
import { documentIn, ownMemory } from './ownMemory';
import type { Speaking } from './threadSide';

/** Who works on one document mostly works on the next. After that its memory is given back. */
const IDLE_MS = 60_000;
/** However long a card or a server is waited for, the thread itself answers. One that hangs would hold up all others. */
const ASKED_EVERY_MS = 60_000;

interface ThreadPlan<Core extends Functions<Core>> {
  /** Of the built core. */
  file: URL;
  /** What it may ask of the core. */
  core: Core;
  /** What the user is told of work that it can't finish. */
  brokenOff(): string;
  /** In ms. One that doesn't answer for so long hangs. */
  patience: number;
}

export type CallThread<Operations extends Functions<Operations>> = <Name extends keyof Operations>(
  name: Name,
  ...values: Parameters<Operations[Name]>
) => ReturnType<Operations[Name]>;

/** Starts the thread with the first call, and ends it when there was nothing to do for a while. */
export function createThread<Operations extends Functions<Operations> & Speaking, Core extends Functions<Core>>(
  plan: ThreadPlan<Core>,
): CallThread<Operations> {
  let running: ReturnType<typeof start> | undefined;
  function startNext() {
    const thread = start<Core>(plan, () => {
      // The end of a thread is heard of late: the next may be at work already.
      if (running === thread) running = undefined;
    });
    return thread;
  }
  return (name, ...values) => {
    running ??= startNext();
    return running.call(String(name), ...values) as ReturnType<Operations[typeof name]>;
  };
}

type AnyOperations = Record<string, (...values: unknown[]) => Promise<unknown>>;

function start<Core extends Functions<Core>>({ file, core, brokenOff, patience }: ThreadPlan<Core>, gone: () => void) {
  const thread = new Worker(file);
  const { call, takeReply, giveUp } = createCaller<AnyOperations>(question =>
    // Whoever asks has no use for the document afterwards.
    thread.postMessage(question, ownMemory(documentIn(question.values))),
  );
  const answer = createAnswerer<Core>(core, (reply, transfer) => thread.postMessage(reply, transfer));
  let users = 0;
  let ending: NodeJS.Timeout | undefined;
  let watching: NodeJS.Timeout | undefined;
  // A core that ends doesn't wait for it.
  thread.unref();
  thread.on('message', (message: Question<Core> | Reply) =>
    message.type === 'ask' ? void answer(message) : takeReply(message),
  );
  function breakOff(cause: unknown) {
    gone();
    giveUp(new Error(brokenOff(), { cause }));
  }
  thread.on('error', breakOff);
  thread.on('exit', breakOff);

  function endIfHung() {
    const late = setTimeout(() => void thread.terminate(), patience).unref();
    call('speak', mainLanguage())
      .finally(() => clearTimeout(late))
      .catch(() => {});
  }

  return {
    async call(name: string, ...values: unknown[]) {
      clearTimeout(ending);
      if (users++ === 0) watching = setInterval(endIfHung, ASKED_EVERY_MS).unref();
      try {
        await call('speak', mainLanguage());
        return await call(name, ...values);
      } finally {
        if (--users === 0) clearInterval(watching);
        ending = setTimeout(() => {
          if (users) return;
          gone();
          void thread.terminate();
        }, IDLE_MS);
        ending.unref();
      }
    },
  };
}

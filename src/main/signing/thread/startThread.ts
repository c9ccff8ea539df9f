import { Worker } from 'node:worker_threads';
import { createAnswerer, createCaller, type Question, type Reply } from '../../../shared/workerCalls';
import { mainLanguage, t } from '../../i18n';
import type { CoreServices } from './coreServices';
import type { SigningOperations } from './operations';
import { documentIn, ownMemory } from './ownMemory';

/** Who signs one document mostly signs the next. After that its memory is given back. */
const IDLE_MS = 60_000;
/** However long a card or a server is waited for, the thread itself answers. One that hangs would hold up all signing. */
const ASKED_EVERY_MS = 60_000;
const HUNG_MS = 180_000;

export type CallOperation = <Name extends keyof SigningOperations>(
  name: Name,
  ...values: Parameters<SigningOperations[Name]>
) => ReturnType<SigningOperations[Name]>;

/** Starts the thread with the first call, and ends it when there was nothing to do for a while. */
export function createSigningThread(core: CoreServices): CallOperation {
  let running: ReturnType<typeof start> | undefined;
  function startNext() {
    const thread = start(core, () => {
      // Its end is heard of late: the next may be at work already.
      if (running === thread) running = undefined;
    });
    return thread;
  }
  return (async (name: keyof SigningOperations, ...values: never[]) => {
    running ??= startNext();
    return running.call(name, ...values);
  }) as CallOperation;
}

function start(core: CoreServices, gone: () => void) {
  const thread = new Worker(new URL('./signingThread.js', import.meta.url));
  const { call, takeReply, giveUp } = createCaller<SigningOperations>(question =>
    // Whoever asks has no use for the document afterwards.
    thread.postMessage(question, ownMemory(documentIn(question.values))),
  );
  const answer = createAnswerer<CoreServices>(core, (reply, transfer) => thread.postMessage(reply, transfer));
  let users = 0;
  let ending: NodeJS.Timeout | undefined;
  let watching: NodeJS.Timeout | undefined;
  // A core that ends doesn't wait for it.
  thread.unref();
  thread.on('message', (message: Question<CoreServices> | Reply) =>
    message.type === 'ask' ? void answer(message) : takeReply(message),
  );
  function breakOff(cause: unknown) {
    gone();
    giveUp(new Error(t('La signature a été interrompue : réessayez.'), { cause }));
  }
  thread.on('error', breakOff);
  thread.on('exit', breakOff);

  function endIfHung() {
    const late = setTimeout(() => void thread.terminate(), HUNG_MS).unref();
    call('speak', mainLanguage())
      .finally(() => clearTimeout(late))
      .catch(() => {});
  }

  return {
    async call(name: keyof SigningOperations, ...values: never[]) {
      clearTimeout(ending);
      if (users++ === 0) watching = setInterval(endIfHung, ASKED_EVERY_MS).unref();
      try {
        await call('speak', mainLanguage());
        return await (call as (name: string, ...values: never[]) => Promise<unknown>)(name, ...values);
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

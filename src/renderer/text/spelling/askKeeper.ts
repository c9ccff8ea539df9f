import { createCaller } from '../../../shared/workerCalls';
import type { SpellKeeper } from './spellerMembers';

type Ask = ReturnType<typeof createCaller<SpellKeeper>>['call'];

class BrokenDown extends Error {}

/** Asks a worker that all tabs share. It lasts as long as one of them. */
function sharedKeeper(name: string): Ask {
  let running: Ask | undefined;

  function start(): Ask {
    const worker = new SharedWorker(new URL('./spellWorker.ts', import.meta.url), { type: 'module', name });
    const { port } = worker;
    const { call, takeReply, giveUp } = createCaller<SpellKeeper>(question => port.postMessage(question));
    function breakDown() {
      if (running === call) running = undefined;
      giveUp(new BrokenDown('the speller has broken down'));
    }
    port.onmessage = ({ data }) => takeReply(data);
    worker.onerror = breakDown;
    // It runs in the process of one of the tabs, and may end with it.
    port.addEventListener('close', breakDown);
    return call;
  }

  const ask: Ask = (name, ...values) => {
    running ??= start();
    return running(name, ...values);
  };
  return (async (name, ...values) => {
    try {
      return await ask(name, ...values);
    } catch (error) {
      // A question that has ended the worker would end the next one too: there is no third.
      if (error instanceof BrokenDown) return ask(name, ...values);
      throw error;
    }
  }) as Ask;
}

export const askKeeper = sharedKeeper('orthographe');
/** For suggestions: a long word takes so much time that others would miss the verdicts. */
export const askAdviser = sharedKeeper('suggestions');

/** Its files have changed. */
export const forgetDictionary = (code: string) => Promise.all([askKeeper('forget', code), askAdviser('forget', code)]);

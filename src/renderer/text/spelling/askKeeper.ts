import { createCaller } from '../../../shared/workerCalls';
import { KEEPER_LOCK, type SpellKeeper } from './spellerMembers';

type Ask = ReturnType<typeof createCaller<SpellKeeper>>['call'];

class BrokenDown extends Error {}

let running: Ask | undefined;

function start(): Ask {
  const worker = new SharedWorker(new URL('./spellWorker.ts', import.meta.url), {
    type: 'module',
    name: 'orthographe',
  });
  const { port } = worker;
  const { call, takeReply, giveUp } = createCaller<SpellKeeper>(question => port.postMessage(question));
  function breakDown() {
    if (running === call) running = undefined;
    giveUp(new BrokenDown('the speller has broken down'));
  }
  let isWatched = false;
  port.onmessage = ({ data }) => {
    takeReply(data);
    // It holds this lock from its first answer to its end, of which nothing else tells.
    if (!isWatched) void navigator.locks.request(KEEPER_LOCK, { mode: 'shared' }, breakDown);
    isWatched = true;
  };
  worker.onerror = breakDown;
  return call;
}

const ask: Ask = (name, ...values) => {
  running ??= start();
  return running(name, ...values);
};

/** Asks the worker that all tabs share. It lasts as long as one of them. */
export const askKeeper = (async (name, ...values) => {
  try {
    return await ask(name, ...values);
  } catch (error) {
    // A question that has ended the worker would end the next one too: there is no third.
    if (error instanceof BrokenDown) return ask(name, ...values);
    throw error;
  }
}) as Ask;

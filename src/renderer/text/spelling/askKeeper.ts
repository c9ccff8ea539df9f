import { createCaller } from '../../../shared/workerCalls';
import type { SpellKeeper } from './spellerMembers';

type Ask = ReturnType<typeof createCaller<SpellKeeper>>['call'];

let ask: Ask | undefined;

/** Asks the worker that all tabs share. It lasts as long as one of them. */
export const askKeeper: Ask = (name, ...values) => {
  ask ??= start();
  return ask(name, ...values);
};

function start() {
  const worker = new SharedWorker(new URL('./spellWorker.ts', import.meta.url), {
    type: 'module',
    name: 'orthographe',
  });
  const { call, takeReply, giveUp } = createCaller<SpellKeeper>(question => worker.port.postMessage(question));
  worker.port.onmessage = ({ data }) => takeReply(data);
  worker.onerror = cause => {
    ask = undefined;
    giveUp(new Error('the speller has broken down', { cause }));
  };
  return call;
}

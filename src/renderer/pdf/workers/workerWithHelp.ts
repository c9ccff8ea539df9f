import { createCaller, type Functions, type Question, type Reply } from '../../../shared/workerCalls';
import { createHelp } from './pageHelp';

const PATIENCE_MS = 180_000;

/**
 * The page's side of a worker that answers questions, and asks for what only the page has. It ends when there was nothing
 * to do for a while, or when it breaks down: then all who wait get the error, and `gone` is called.
 */
export function workerWithHelp<Asked extends Functions<Asked>>(
  worker: Worker,
  gone: () => void,
  brokenOff: () => string,
) {
  const send = (message: object, transfer: Transferable[] = []) => worker.postMessage(message, transfer);
  const { call, takeReply, giveUp } = createCaller<Asked>(send as (question: Question<Asked>) => void);
  const help = createHelp(send);
  let users = 0;
  let neededUntil = 0;
  let ending: ReturnType<typeof setTimeout> | undefined;

  function end() {
    worker.terminate();
    gone();
  }
  function breakOff(cause: Event) {
    end();
    giveUp(new Error(brokenOff(), { cause }));
  }
  worker.onmessage = ({ data }) => (data.type === 'ask' ? help(data) : takeReply(data as Reply));
  worker.onerror = breakOff;
  worker.onmessageerror = breakOff;

  return {
    call,
    send,
    /** For one that has a single task. */
    end,
    /** As long as this goes on, and for a while after it, the worker is needed. */
    async during<Answer>(work: () => Promise<Answer>, patienceMs = PATIENCE_MS) {
      clearTimeout(ending);
      users++;
      try {
        return await work();
      } finally {
        neededUntil = Math.max(neededUntil, performance.now() + patienceMs);
        if (--users === 0) ending = setTimeout(end, neededUntil - performance.now());
      }
    },
  };
}

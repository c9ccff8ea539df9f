import { type Started, startWorker } from '../../pdf/workers/startWorker';
import { KEEPER_LOCK } from './spellerMembers';

type Call = Started<'sharedSpeller'>['call'];

let running: ReturnType<typeof start> | undefined;

function start() {
  const over = new AbortController();
  const gone = () => {
    if (running === started) running = undefined;
  };
  const { call } = startWorker('sharedSpeller', { gone, signal: over.signal, isShared: true });
  let isWatched = false;
  /** The worker holds this lock from its first answer to its end, of which nothing else tells. */
  function watch() {
    if (isWatched) return;
    isWatched = true;
    const breakOff = () => over.abort(new Error('the speller has broken down'));
    void navigator.locks.request(KEEPER_LOCK, { mode: 'shared' }, breakOff);
  }
  const ask = ((name, ...values) => call(name, ...values).finally(watch)) as Call;
  const started = { ask };
  return started;
}

/** Asks the worker that all tabs share. It lasts as long as one of them. */
export const askKeeper = (async (name, ...values) => {
  running ??= start();
  const asked = running;
  try {
    return await asked.ask(name, ...values);
  } catch (error) {
    // A question that has ended the worker would end the next one too: there is no third.
    if (running === asked) throw error;
    running ??= start();
    return running.ask(name, ...values);
  }
}) as Call;

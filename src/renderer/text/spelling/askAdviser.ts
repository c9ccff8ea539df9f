import { createCaller } from '../../../shared/workerCalls';
import type { SpellerSetup, SpellKeeper } from './spellerMembers';

const IDLE_MS = 60_000;

let running: { ask: ReturnType<typeof createCaller<SpellKeeper>>['call']; end(cause?: unknown): void } | undefined;
let waiting = 0;
let idle: ReturnType<typeof setTimeout> | undefined;

function start() {
  const worker = new Worker(new URL('./spellWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<SpellKeeper>(question => worker.postMessage(question));
  function end(cause?: unknown) {
    running = undefined;
    worker.terminate();
    giveUp(new Error('the speller has broken down', { cause }));
  }
  worker.onmessage = ({ data }) => takeReply(data);
  worker.onerror = end;
  return { ask: call, end };
}

/**
 * Suggestions come from a worker of the page's own, with its own dictionaries, since a long word takes so much time that
 * all tabs would miss the verdicts. It goes, with its memory, once nobody has asked for a while.
 */
export async function askSuggestions(setup: SpellerSetup, word: string): Promise<readonly string[]> {
  clearTimeout(idle);
  running ??= start();
  waiting++;
  try {
    return await running.ask('suggestions', setup, word);
  } finally {
    waiting--;
    clearTimeout(idle);
    if (!waiting) idle = setTimeout(() => running?.end(), IDLE_MS);
  }
}

/** Its dictionaries have changed. */
export const restartAdviser = () => running?.end();

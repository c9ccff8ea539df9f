import { startWorker } from '../../pdf/workers/startWorker';
import { whileNeeded } from '../../pdf/workers/whileNeeded';
import type { SpellerSetup } from './spellerMembers';

const IDLE_MS = 60_000;

let running: ReturnType<typeof start> | undefined;

function start() {
  const restart = new AbortController();
  const gone = () => {
    if (running === started) running = undefined;
  };
  const { call, end } = startWorker('speller', { gone, signal: restart.signal });
  const started = { call, restart, during: whileNeeded(end) };
  return started;
}

/**
 * Suggestions come from a worker of the page's own, with its own dictionaries, since a long word takes so much time that
 * all tabs would miss the verdicts. It goes, with its memory, once nobody has asked for a while.
 */
export async function askSuggestions(setup: SpellerSetup, word: string): Promise<readonly string[]> {
  running ??= start();
  const { call, during } = running;
  return during(() => call('suggestions', setup, word), IDLE_MS);
}

/** Its dictionaries have changed. */
export const restartAdviser = () => running?.restart.abort(new Error('the speller starts anew'));

import { setTimeout as delay } from 'node:timers/promises';
import { logError } from '../journal/errorLog';

export type Ending = ReturnType<typeof createEnding>;

/** In ms. What takes longer to open lies on a server that has gone away, or is a pipe into which nobody writes. */
const LONGEST_OPENING = 3000;
const LOOK_MS = 50;

/** Ends the program in order: what was started last stops first, and everything gets its turn. */
export function createEnding(exit: (code: number) => void = exitInTime) {
  const stops: ((code: number) => unknown)[] = [];
  let ended: Promise<void> | undefined;

  async function stopAll(code: number, afterwards: () => unknown) {
    for (const stop of [...stops.reverse(), afterwards]) {
      try {
        await stop(code);
      } catch (error) {
        logError({ source: 'fermeture', message: String(error) });
      }
    }
    exit(code);
  }

  return {
    atEnd(stop: (code: number) => unknown) {
      stops.push(stop);
    },
    /** `afterwards` comes when everything has stopped. Whoever asks first decides. */
    end(code = 0, afterwards: () => unknown = () => {}): Promise<void> {
      ended ??= stopAll(code, afterwards);
      return ended;
    },
  };
}

/**
 * What files are being asked. The documented list has no more than names: a file that never opens would look like many
 * that are read one after the other.
 */
const requests = () => (process as { _getActiveRequests?(): object[] })._getActiveRequests?.() ?? [];

/**
 * `process.exit` waits for whatever is still asked of a file, and the next start would wait for this process. All that had
 * to be written is written by now.
 */
async function exitInTime(code: number) {
  const late = Date.now() + LONGEST_OPENING;
  let asked = requests();
  while (asked.length && Date.now() < late) {
    await delay(LOOK_MS);
    const now = new Set(requests());
    asked = asked.filter(request => now.has(request));
  }
  if (asked.length) process.kill(process.pid, 'SIGKILL');
  process.exit(code);
}

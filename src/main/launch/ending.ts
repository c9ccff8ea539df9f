import { logError } from '../journal/errorLog';

/** Ends the program in order: what was started last stops first, and everything gets its turn. */
export function createEnding(exit: (code: number) => void = process.exit) {
  const stops: ((code: number) => unknown)[] = [];
  let ended: Promise<void> | undefined;

  async function stopAll(code: number) {
    for (const stop of stops.reverse()) {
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
    end(code = 0): Promise<void> {
      ended ??= stopAll(code);
      return ended;
    },
  };
}

import { logError } from '../journal/errorLog';

export type Ending = ReturnType<typeof createEnding>;

/** Ends the program in order: what was started last stops first, and everything gets its turn. */
export function createEnding(exit: (code: number) => void = process.exit) {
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

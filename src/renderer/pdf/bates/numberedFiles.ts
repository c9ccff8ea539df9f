import type { PlatformFile } from '../../../bridge/documents';
import type { WantedPage } from '../../../core/bates/openNumbered';
import { t } from '../../i18n';
import { startWorker } from '../workers/startWorker';
import { unlessAborted } from '../workers/unlessAborted';

/** Opens files that are to be numbered, one at a time, in a worker. What a signal ends, ends there too. */
export function numberedFiles() {
  let running: ReturnType<typeof start> | undefined;
  function start() {
    const gone = () => {
      if (running === started) running = undefined;
    };
    const started = startWorker('numberedFile', { gone, brokenOff: () => t('sa lecture s’est interrompue') });
    return started;
  }

  async function ask<Answer>(signal: AbortSignal, question: (asked: ReturnType<typeof start>) => Promise<Answer>) {
    signal.throwIfAborted();
    running ??= start();
    const asked = running;
    try {
      return await unlessAborted(signal, question(asked));
    } catch (error) {
      // The worker may be at that file for ever.
      if (signal.aborted) asked.end();
      throw error;
    }
  }

  return {
    /** The one before is forgotten. */
    open: ({ name, bytes }: PlatformFile, signal: AbortSignal) =>
      ask(signal, async ({ sendFile, call }) => {
        await sendFile(name, bytes);
        return call('open', name);
      }),
    /** A page of the file that was opened last. */
    page: (wanted: WantedPage, signal: AbortSignal) => ask(signal, ({ call }) => call('page', wanted)),
    end: () => running?.end(),
  };
}

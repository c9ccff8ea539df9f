import type { ConformanceReport, ConformanceTarget } from '../../../core/standards/reports/conformance';
import { t } from '../../i18n';
import { startWorker } from '../workers/startWorker';

export interface OpenedToCheck {
  check(target: ConformanceTarget): Promise<ConformanceReport>;
  /** Gives back the memory. */
  end(): void;
}

/** Has a file read in a worker, where it stays until the `end`; `signal` ends it early. */
export async function openToCheck(
  bytes: Uint8Array,
  passwords: readonly string[],
  { signal, onPage }: { signal: AbortSignal; onPage(done: number, total: number): void },
): Promise<OpenedToCheck> {
  const { call, sendFile, end } = startWorker('conformance', {
    signal,
    brokenOff: () => t('La vérification s’est interrompue.'),
    page: { onPage: async (done, total) => onPage(done, total) },
  });
  try {
    await sendFile('file', bytes);
    await call('open', passwords);
  } catch (error) {
    end();
    throw error;
  }
  return { check: target => call('check', target), end };
}

import type { ConformanceReport, ConformanceTarget } from '../../../core/standards/reports/conformance';
import { createCaller, type Reply } from '../../../shared/workerCalls';
import { dictionary, locale, t } from '../../i18n';
import { sendFile } from '../workers/filePieces';
import { unlessAborted } from '../workers/unlessAborted';

/** What the page asks of the worker. */
export interface FileChecker {
  /** With the first password that fits. */
  open(passwords: readonly string[], dictionary: ReadonlyMap<string, string>, locale: string): Promise<void>;
  check(target: ConformanceTarget): Promise<ConformanceReport>;
}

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
  const worker = new Worker(new URL('./checkerWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<FileChecker>(question => worker.postMessage(question));
  worker.onmessage = ({ data }: MessageEvent<Reply | { type: 'page'; done: number; total: number }>) =>
    data.type === 'page' ? onPage(data.done, data.total) : takeReply(data);
  worker.onerror = cause => giveUp(new Error(t('La vérification s’est interrompue.'), { cause }));
  const end = () => worker.terminate();
  signal.addEventListener('abort', end);
  try {
    await sendFile('file', [bytes], (piece, transfer) => worker.postMessage(piece, transfer), signal);
    await unlessAborted(signal, call('open', passwords, dictionary, locale));
  } catch (error) {
    end();
    throw error;
  }
  return { check: target => call('check', target), end };
}

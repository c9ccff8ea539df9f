import { t } from '../../i18n';
import { handOver } from '../workers/handOver';
import { inWorker } from '../workers/startWorker';
import type { LostText } from './lostText';
import type { Writers } from './writers';

export interface ExportWatch {
  signal?: AbortSignal | undefined;
  /** Called before the pages and at the end. What it throws ends the work. */
  onProgress?: ((done: number, total: number) => void) | undefined;
  /** That opens the PDF. */
  password?: string | undefined;
}

type Others<Values> = Values extends [unknown, ...infer Rest] ? Rest : never;

type WithLostText<Result> = Result extends null ? null : Result & { lostText: LostText };
type Made<Name extends keyof Writers> = WithLostText<Awaited<ReturnType<Writers[Name]>>>;

/**
 * Has one of the `writers` make something of a finished PDF, in a worker of its own, whose end gives back all the memory.
 * The bytes are used up.
 */
export async function inExportWorker<Name extends keyof Writers>(
  name: Name,
  bytes: Uint8Array,
  { signal, onProgress, password }: ExportWatch,
  ...values: Others<Parameters<Writers[Name]>>
): Promise<Made<Name>> {
  const stop = new AbortController();
  const manner = {
    signal: signal ? AbortSignal.any([signal, stop.signal]) : stop.signal,
    brokenOff: () => t('La conversion s’est interrompue.'),
    page: {
      async onProgress(done: number, total: number) {
        try {
          onProgress?.(done, total);
        } catch (error) {
          // The user has cancelled.
          stop.abort(error);
        }
      },
    },
  };
  const { made, lostText } = await inWorker('exports', manner, ({ call }) =>
    call('write', name, handOver(bytes), password, values),
  );
  return (made && { ...made, lostText }) as Made<Name>;
}

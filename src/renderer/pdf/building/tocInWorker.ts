import type { BuiltToc, TocOrder } from '../../../core/pages/toc/buildToc';
import { dictionary, locale, t } from '../../i18n';
import { unlessAborted } from '../workers/unlessAborted';
import { workerWithHelp } from '../workers/workerWithHelp';

export interface TocBuilder {
  build(order: TocOrder, dictionary: ReadonlyMap<string, string>, locale: string): Promise<BuiltToc>;
}

/** `buildToc` for a page, which goes on answering meanwhile. Each has a worker of its own: `signal` ends it early. */
export async function buildTocInWorker(order: TocOrder, signal: AbortSignal): Promise<BuiltToc> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./tocWorker.ts', import.meta.url), { type: 'module' });
  const { call, end } = workerWithHelp<TocBuilder>(
    worker,
    () => {},
    () => t('La construction du PDF s’est interrompue.'),
  );
  try {
    return await unlessAborted(signal, call('build', order, dictionary, locale));
  } finally {
    end();
  }
}

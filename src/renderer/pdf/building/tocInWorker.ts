import type { BuiltToc, TocOrder } from '../../../core/pages/toc/buildToc';
import { t } from '../../i18n';
import { inWorker } from '../workers/startWorker';

/** `buildToc` for a page, which goes on answering meanwhile. Each has a worker of its own: `signal` ends it early. */
export const buildTocInWorker = (order: TocOrder, signal: AbortSignal): Promise<BuiltToc> =>
  inWorker('toc', { signal, brokenOff: () => t('La construction du PDF s’est interrompue.') }, ({ call }) =>
    call('buildToc', order),
  );

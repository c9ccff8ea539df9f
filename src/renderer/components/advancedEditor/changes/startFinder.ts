import { t } from '../../../i18n';
import { callWorker } from '../../../pdf/workers/callWorker';
import type { ParagraphFinder } from './paragraphFinder';

export const startFinder = () =>
  callWorker<ParagraphFinder>(new Worker(new URL('./findingWorker.ts', import.meta.url), { type: 'module' }), {
    brokenOff: () => t('La lecture des pages s’est interrompue.'),
  });

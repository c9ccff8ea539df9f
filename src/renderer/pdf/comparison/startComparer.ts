/*
 * Starts the comparison in a module worker, reached through callWorker as a Comparer.
 */
import { t } from '../../i18n';
import { callWorker } from '../workers/callWorker';
import type { Comparer } from './comparer';

export const startComparer = () =>
  callWorker<Comparer>(new Worker(new URL('./comparisonWorker.ts', import.meta.url), { type: 'module' }), {
    brokenOff: () => t('La comparaison s’est interrompue.'),
  });

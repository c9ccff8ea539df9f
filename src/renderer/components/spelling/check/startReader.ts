/*
 * Starts the text worker as a module and wraps it so that its methods can be called as a
 * TextReader.
 */
import { t } from '../../../i18n';
import { callWorker } from '../../../pdf/workers/callWorker';
import type { TextReader } from './textReader';

export const startReader = () =>
  callWorker<TextReader>(new Worker(new URL('./textWorker.ts', import.meta.url), { type: 'module' }), {
    brokenOff: () => t('La lecture des pages s’est interrompue.'),
  });

import { t } from '../../../i18n';
import { inWorker, type Started } from '../../../pdf/workers/startWorker';

/** Does one task with files of comments, while the page goes on answering. It ends at once when it is stopped. */
export const withCommentFiles = <Result>(
  task: (call: Started<'commentFiles'>['call']) => Promise<Result>,
  signal: AbortSignal,
): Promise<Result> =>
  inWorker(
    'commentFiles',
    { signal, brokenOff: () => t('Le traitement des commentaires s’est interrompu.') },
    ({ call }) => task(call),
  );

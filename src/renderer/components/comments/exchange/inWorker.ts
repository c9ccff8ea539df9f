import { dictionary, locale, t } from '../../../i18n';
import { callWorker } from '../../../pdf/workers/callWorker';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { commentFiles } from './commentFiles';

type CommentFiles = Pick<typeof commentFiles, 'read' | 'write'>;

/** Does one task with files of comments, while the page goes on answering. It ends at once when it is stopped. */
export async function withCommentFiles<Result>(
  task: (files: CommentFiles) => Promise<Result>,
  signal: AbortSignal,
): Promise<Result> {
  const worker = new Worker(new URL('./commentFilesWorker.ts', import.meta.url), { type: 'module' });
  const brokenOff = () => t('Le traitement des commentaires s’est interrompu.');
  const { call, end } = callWorker<typeof commentFiles>(worker, { brokenOff });
  try {
    await call('speak', dictionary, locale);
    const files: CommentFiles = {
      read: (...values) => call('read', ...values),
      write: (...values) => call('write', ...values),
    };
    return await unlessAborted(signal, task(files));
  } finally {
    end();
  }
}

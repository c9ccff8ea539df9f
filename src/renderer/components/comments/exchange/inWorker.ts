import { dictionary, locale, t } from '../../../i18n';
import { callWorker } from '../../../pdf/callWorker';
import type { commentFiles } from './commentFiles';

type CommentFiles = Pick<typeof commentFiles, 'read' | 'write'>;

/** Does one task with files of comments, while the page goes on answering. */
export async function withCommentFiles<Result>(task: (files: CommentFiles) => Promise<Result>): Promise<Result> {
  const worker = new Worker(new URL('./commentFilesWorker.ts', import.meta.url), { type: 'module' });
  const brokenOff = () => t('Le traitement des commentaires s’est interrompu.');
  const { call, end } = callWorker<typeof commentFiles>(worker, { brokenOff });
  try {
    await call('speak', dictionary, locale);
    return await task({ read: (...values) => call('read', ...values), write: (...values) => call('write', ...values) });
  } finally {
    end();
  }
}

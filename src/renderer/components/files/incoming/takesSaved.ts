import { fileName } from '../../../../shared/fileName';
import { samePath } from '../../../../shared/recentFolders';
import { someNames } from '../../../../shared/someNames';
import { t } from '../../../i18n';
import { openInTabs } from '../../../state/batch/openInTabs';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/** Whether to work on files as they are on disk, though some are open with changes: redacted words would be back. */
export async function takesSaved(
  app: AppWindow,
  files: readonly { location?: string | undefined }[],
): Promise<boolean> {
  // Where it can't be found out, each may have changes.
  const documents = await openInTabs(app).catch(() =>
    files.map(({ location }) => ({ title: fileName(location ?? ''), location, dirty: true })),
  );
  const changed = documents.filter(
    ({ dirty, location }) =>
      dirty && location && files.some(file => file.location && samePath(file.location, location)),
  );
  return (
    changed.length === 0 ||
    askConfirm({
      title: t('Modifications non enregistrées'),
      message: t(
        '{n|Ce document est pris dans sa|Ces documents sont pris dans leur} version enregistrée : {names}. Ce que vous y avez caviardé ou corrigé depuis est encore lisible.',
        { n: changed.length, names: someNames(changed.map(({ title }) => title)) },
      ),
      confirm: t('Continuer quand même'),
      loses: true,
    })
  );
}

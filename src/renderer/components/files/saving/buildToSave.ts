import type { BuildOptions, BuildResult } from '../../../../core/build/build';
import { t } from '../../../i18n';
import type { BuildChoices } from '../../../pdf/building/buildDocument';
import type { ActionWindow } from '../../../window/appWindow';

/** From here on a save is at work: the user sees it as soon as it takes long, and can cancel it. */
export const beginWriting = (app: ActionWindow) => app.track(() => t('Enregistrement…'))(0, 1);

/** The present document, as its file is to have it. */
export function buildToSave(
  app: ActionWindow,
  choices: BuildChoices & Omit<BuildOptions, 'extras' | 'passwords'>,
): Promise<BuildResult> {
  const onPage = app.track(t('Enregistrement'));
  const onThumbnail = app.track(t('Vignettes des pages…'));
  return app.doc.build(undefined, {
    ...choices,
    signal: app.signal,
    onProgress: (done, total, what) => (what === 'thumbnails' ? onThumbnail : onPage)(done, total),
  });
}

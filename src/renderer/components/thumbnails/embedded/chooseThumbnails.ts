import type { ThumbnailMode } from '../../../../core/thumbnails/thumbnail';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { isEncrypted } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

const DONE: Readonly<Record<ThumbnailMode, string>> = {
  keep: t('Vignettes laissées telles quelles.'),
  embed: t('Vignettes incorporées à chaque enregistrement.'),
  remove: t('Vignettes retirées du fichier au prochain enregistrement.'),
};

const PROTECTED = t('Ce document est protégé : ses vignettes restent telles quelles tant que la protection est là.');

/** For the saves that follow, as long as the document is open. */
export function chooseThumbnails(app: AppWindow, mode: ThumbnailMode) {
  const { thumbnails = 'keep' } = app.get(documentState).extras;
  if (mode !== thumbnails)
    app.doc.updateExtras(({ thumbnails: _, ...extras }) =>
      mode === 'keep' ? extras : { ...extras, thumbnails: mode },
    );
  setStatus(app, mode !== 'keep' && app.get(isEncrypted) ? PROTECTED : DONE[mode]);
}

import type { Overlay } from '../../../../core/decorations/overlays';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

/** Title, author and what else the template says become those of the document: a step of undo by itself. */
export async function takeModelProperties(app: AppWindow, { name, bytes }: Overlay) {
  const { edition } = app.get(documentState);
  try {
    const [{ openPdf }, { readInfo }, { withModelProperties }] = await Promise.all([
      import('../../../../core/pdf/openPdf'),
      import('../../../../core/metadata/storedInfo'),
      import('../../../../core/document/withModelProperties'),
    ]);
    const model = readInfo(await openPdf(bytes), bytes);
    // Another document may have come meanwhile.
    if (app.get(documentState).edition !== edition) return;
    app.doc.updateExtras(extras => ({ ...extras, info: withModelProperties(extras.info, model) }));
    setStatus(app, t('Propriétés du modèle « {name} » reprises par le document (Édition › Propriétés).', { name }));
  } catch {
    setNotice(app, t('Propriétés du modèle « {name} » illisibles : non reprises.', { name }));
  }
}

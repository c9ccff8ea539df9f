import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

export const NEW_NAME = `${t('Sans titre')}.pdf`;
/** What a new document brings to the tab that shows it, which may be another one. */
export const PENDING = 'ostrel.nouveauDocument.enAttente';

export function hasNewDocument(app: AppWindow) {
  const { file } = app.get(documentState);
  return file?.name === NEW_NAME && !file.location;
}

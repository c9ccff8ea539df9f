import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { fieldsOn, removeFields } from '../../../state/forms/fieldEditing';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

export function removeAllFields(app: AppWindow) {
  const { pages } = app.get(documentState);
  const fields = new Map(pages.map(page => [page.id, app.get(fieldsOn)(page)]));
  const length = [...fields.values()].flat().length;
  if (removeFields(app, fields))
    setStatus(app, t('{length} champ(s) supprimé(s) (Ctrl + Z pour annuler).', { length }));
}

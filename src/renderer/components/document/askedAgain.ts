import type { ViewRequest } from '../../../bridge/documents';
import { t } from '../../i18n';
import { documentTitle, hasDoc } from '../../state/document';
import { setStatus } from '../../state/status';
import { goTo } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';

/** The file of this document was to be opened again. */
export function askedAgain(app: AppWindow, { startPage, print }: ViewRequest) {
  if (!app.get(hasDoc)) return;
  setStatus(app, t('Déjà ouvert : {name}', { name: app.get(documentTitle) }));
  if (startPage) goTo(app, startPage - 1);
  if (print) app.command('print');
}

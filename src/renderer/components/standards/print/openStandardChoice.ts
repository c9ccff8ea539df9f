/*
 * Opens the choice of a print standard, or says in the status bar why no copy can be made. Reasons
 * against a copy come before those against saving in general.
 */
import { t } from '../../../i18n';
import { isEncrypted, savingDenied } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import { printCopies } from '../../../state/printCopies';
import type { AppWindow } from '../../../window/appWindow';
import { reasonToRefuse } from '../../files/saving/save';

export const ENCRYPTED_NOTICE = t(
  'Copie impossible : retirez d’abord la protection du document (une copie aux normes n’est jamais chiffrée).',
);

export function openStandardChoice(app: AppWindow) {
  const refusal = reasonToRefuseCopy(app) ?? reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  else app.set(printCopies, { standardOpen: true });
}

/**
 * The author's ban goes first when both reasons hold. Undefined lets the caller ask
 * `reasonToRefuse` next.
 */
function reasonToRefuseCopy(app: AppWindow) {
  if (app.get(savingDenied)) return t('Copie impossible : l’auteur de ce document interdit les modifications.');
  return app.get(isEncrypted) ? ENCRYPTED_NOTICE : undefined;
}

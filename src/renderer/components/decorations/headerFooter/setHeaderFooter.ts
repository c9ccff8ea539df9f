/*
 * Stores the header and footer in the document's extras through one function, which both removals
 * call before they post their status message.
 */
import { withoutBates } from '../../../../core/decorations/bates';
import { type HeaderFooterSettings, isEmptyHeaderFooter } from '../../../../core/decorations/headerFooter';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

/** One step of undo, unless nothing changes. */
export function setHeaderFooter(app: AppWindow, headerFooter: HeaderFooterSettings | null) {
  // Compared by reference: an equal but freshly built object still counts as a change, while null
  // on null stops here.
  if (headerFooter === app.get(documentState).extras.headerFooter) return;
  app.doc.updateExtras(extras => ({ ...extras, headerFooter }));
}

export function removeHeaderFooter(app: AppWindow) {
  setHeaderFooter(app, null);
  setStatus(app, t('En-tête et pied de page supprimés (Ctrl+Z pour annuler).'));
}

export function removeBates(app: AppWindow) {
  const { headerFooter } = app.get(documentState).extras;
  if (!headerFooter) return;
  const rest = withoutBates(headerFooter);
  // Settings that count as empty without the Bates number are stored as null, the same value a
  // full removal leaves.
  setHeaderFooter(app, isEmptyHeaderFooter(rest) ? null : rest);
  setStatus(app, t('Numéro Bates retiré ; le reste de l’en-tête et du pied de page est gardé (Ctrl+Z pour annuler).'));
}

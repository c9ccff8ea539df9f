import { t } from '../../i18n';
import { formFilling } from '../../state/forms/formFilling';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/dialogs/prompts';

export async function revertSaved(app: AppWindow) {
  const agrees = await askConfirm({
    title: t('Revenir à la version enregistrée'),
    message: [
      t('Abandonner les modifications non enregistrées et revenir au document tel qu’il a été enregistré ?'),
      t('Ctrl+Z (Annuler) retrouve les modifications.'),
    ].join('\n\n'),
    confirm: t('Revenir'),
  });
  if (!agrees) return;
  app.doc.revertToSaved();
  // A field would go on showing them over its saved answer, and the document would stay unsaved.
  app.set(formFilling, { typed: null, refused: [], told: null });
  setStatus(
    app,
    t('Document revenu à la version enregistrée : Ctrl+Z (Annuler) retrouve les modifications abandonnées.'),
  );
}

import { redactionCount } from '../../../core/redaction/redactionPlan';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { busy, setStatus } from '../../state/frame/status';
import { finishBefore } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/dialogs/prompts';
import { topOverlay } from '../kit/keys/focus';
import { applyRedactions } from './applyRedactions';

/** Between two looks at a window that is not free. */
export const PATIENCE_MS = 500;

/** In every open document. Each other tab does it by itself. */
export async function applyEverywhere(app: AppWindow) {
  const agrees = await askConfirm({
    title: t('Appliquer le caviardage partout'),
    message: t(
      'Caviarder tout de suite les zones marquées de tous les PDF ouverts (onglets et fenêtres) ? Ce qui est dessous est retiré, sans retour possible ; chaque document reste ensuite à enregistrer.',
    ),
    confirm: t('Caviarder'),
  });
  if (!agrees) return;
  const others = await app.platform.tabs.applyRedactionsElsewhere();
  if (redactionCount(app.get(documentState).pages)) return applyRedactions(app, undefined, false);
  setStatus(
    app,
    t('Aucune zone dans ce document ; demande transmise aux {others} autre(s) document(s) ouvert(s).', { others }),
  );
}

/**
 * For another tab. An action or an open question is about the document as it is: it comes to its end first. What is being
 * typed, or done in the advanced editor, joins the document as before a save, since the document begins anew afterwards.
 */
export async function applyWhenFree(app: AppWindow) {
  while (app.get(busy) || topOverlay()) await new Promise(resolve => setTimeout(resolve, PATIENCE_MS));
  if (!redactionCount(app.get(documentState).pages)) return;
  if (await finishBefore(app, t('application du caviardage'))) await applyRedactions(app, undefined, false);
}

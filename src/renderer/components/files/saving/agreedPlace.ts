import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { baseName, pageCounts } from '../../../state/document/document';
import { endsOriginal } from '../../../state/redaction/redaction';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { aboutEndingSignatures, agreesToEnd } from './agreesToEnd';
import { endingSignatures } from './endingSignatures';
import { askForPlace, chooseTarget, ownFile, type Target } from './target';

/** Asks about what the document written anew will no longer have. */
export const agreesToLosses = async (app: AppWindow) => (await agreesToEndSignatures(app)) && agreesToZones(app);

async function agreesToEndSignatures(app: AppWindow) {
  const { own, taken } = await endingSignatures(app);
  const signed = own + taken;
  const mayStay = own && !taken && ownFile(app) && !(await import('./addRevision')).reasonForWhole(app);
  const message = mayStay
    ? t(
        'Ce document porte {signed} {signed|signature numérique|signatures numériques}. En l’enregistrant, {signed|elle sera retirée|elles seront retirées} (le fichier modifié ne serait plus celui qui a été signé). Pour {signed|la|les} garder, annulez, puis choisissez Traitement avancé › Enregistrer une révision. Continuer ?',
        { signed },
      )
    : aboutEndingSignatures(signed);
  return !signed || agreesToEnd(message);
}

async function agreesToZones(app: AppWindow) {
  const { redactedPages } = app.get(pageCounts);
  const message = aboutMarked(redactedPages);
  return !redactedPages || askConfirm({ title: t('Caviardage'), message, confirm: t('Enregistrer') });
}

const aboutMarked = (redactedPages: number) =>
  t(
    'Ce qui se trouve sous les zones marquées ({redactedPages} {redactedPages|page|pages}) va être supprimé définitivement du fichier, et ce qui a été fait jusque-là ne pourra plus être annulé. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image.',
    { redactedPages },
  );

/** Where the user has the document written once he knows what it will no longer have: maybe beside its original. */
export async function agreedPlace(app: AppWindow, target: Target): Promise<Target | undefined> {
  if (!(await agreesToEndSignatures(app))) return undefined;
  if (target.location !== ownFile(app)?.location || !app.get(endsOriginal))
    return (await agreesToZones(app)) ? target : undefined;
  const { redactedPages } = app.get(pageCounts);
  const { askAboutOriginal } = await import('./askAboutOriginal');
  const ask = () => askAboutOriginal(fileName(target.location), redactedPages ? aboutMarked(redactedPages) : '');
  return askForPlace(ask, target, () => chooseTarget(app, t('{x} (caviardé).pdf', { x: app.get(baseName) })));
}

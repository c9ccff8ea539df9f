/*
 * Puts the questions that come before a document is written anew: about signatures that end, a
 * file that is incomplete and zones that are marked. agreedPlace asks them in that order, because
 * the answer about an incomplete file may move the target, and the target decides how the zones
 * are asked about. A refusal on the way ends it with undefined. agreesToLosses leaves the place
 * alone and asks only about signatures, then zones.
 */
import { isCutShort } from '../../../../core/pdf/file/lacksEnd';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { baseName, pageCounts } from '../../../state/document/document';
import { endsOriginal } from '../../../state/redaction/redaction';
import { withZoneNotes } from '../../../state/redaction/withZoneNotes';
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
  // Only a revision keeps signatures, so the hint at it needs a file to add to, no signatures
  // taken from elsewhere and no reason to write in full. With own 2 and taken 0 the hint can
  // appear; own 1 and taken 1 make signed 2 with the plain message.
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
  const message = withZoneNotes(app, aboutMarked(redactedPages));
  return !redactedPages || askConfirm({ title: t('Caviardage'), message, confirm: t('Enregistrer') });
}

const aboutMarked = (redactedPages: number) =>
  t(
    'Ce qui se trouve sous les zones marquées ({redactedPages} {redactedPages|page|pages}) va être supprimé définitivement du fichier, et ce qui a été fait jusque-là ne pourra plus être annulé. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image.',
    { redactedPages },
  );

/** Where the user has the document written once he knows what it will no longer have: maybe beside its original. */
export async function agreedPlace(app: AppWindow, wanted: Target): Promise<Target | undefined> {
  if (!(await agreesToEndSignatures(app))) return undefined;
  const target = await placeForRest(app, wanted);
  if (!target) return undefined;
  // For another place than the own file, or where endsOriginal is false, the plain question about
  // zones is enough, and with 0 redacted pages even that is skipped. Otherwise the question below
  // carries the same warning, so the user isn't asked twice.
  if (target.location !== ownFile(app)?.location || !app.get(endsOriginal))
    return (await agreesToZones(app)) ? target : undefined;
  const { redactedPages } = app.get(pageCounts);
  const { askAboutOriginal } = await import('./askAboutOriginal');
  const sentences = [
    ...(redactedPages ? [withZoneNotes(app, aboutMarked(redactedPages))] : []),
    t(
      '« Remplacer » ne laisse de « {name} » que la version caviardée. « Enregistrer sous… » garde aussi l’original entier.',
      { name: fileName(target.location) },
    ),
  ];
  const ask = () => askAboutOriginal(t('Caviardage'), sentences);
  return askForPlace(ask, target, () => chooseTarget(app, t('{x} (caviardé).pdf', { x: app.get(baseName) })));
}

/** What could be read of a file without its end would pass for the whole in its place. */
async function placeForRest(app: AppWindow, target: Target): Promise<Target | undefined> {
  const { location, expected } = target;
  // A source is taken for the file itself when it has the expected number of bytes: with 5000
  // expected, a source of 5000 bytes that is cut short leads to the question, one of 4000 doesn't.
  // Without an expected version nothing matches, and the target goes back unasked.
  const isRest = app.doc.sources().some(({ bytes }) => bytes.length === expected?.size && isCutShort(bytes));
  if (location !== ownFile(app)?.location || !isRest) return target;
  const { askAboutOriginal } = await import('./askAboutOriginal');
  const sentence = t(
    '« {name} » est incomplet. « Remplacer » met à sa place ce qui a pu en être lu, et plus rien ne dira qu’il en manque. « Enregistrer sous… » garde aussi le fichier tel qu’il est.',
    { name: fileName(location) },
  );
  const ask = () => askAboutOriginal(t('Fichier incomplet'), [sentence]);
  return askForPlace(ask, target, () => chooseTarget(app, t('{x} (incomplet).pdf', { x: app.get(baseName) })));
}

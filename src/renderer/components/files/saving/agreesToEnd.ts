/*
 * Words and asks the question whether signatures may be lost; a caller with more to say passes
 * agreesToEnd its own message instead of the one made from a count.
 */
import { t } from '../../../i18n';
import { askConfirm } from '../../kit/dialogs/prompts';

export const aboutEndingSignatures = (signed: number) =>
  t(
    'Ce document porte {signed} {signed|signature numérique|signatures numériques}. En l’enregistrant, {signed|elle sera retirée|elles seront retirées} (le fichier modifié ne serait plus celui qui a été signé). Continuer ?',
    { signed },
  );

export const agreesToEnd = (message: string) =>
  askConfirm({ title: t('Document signé'), message, confirm: t('Enregistrer'), loses: true });

import type { BuildResult } from '../../../core/build/build';
import { t } from '../../i18n';
import { leftOut } from '../files/saving/leftOut';

/** What is still in the copy comes first: a narrow window cuts the end off. */
export const whatWasCleaned = (built: BuildResult, saved: string) =>
  [whatIsLeft(built), whatHasGone(built, saved)].filter(Boolean).join(' — ');

/** A sentence on what the user has to look at himself; or empty. */
export function whatIsLeft(built: BuildResult) {
  const { croppedPagesLeft: count, keptFields } = built.sanitized ?? {};
  return [
    leftOut(built, t('Nettoyé')),
    count &&
      t('À vérifier : sur {count} {count|page recadrée|pages recadrées}, le contenu caché n’a pas pu être retiré', {
        count,
      }),
    keptFields &&
      t('ces champs restent modifiables, car les pages ne peuvent pas montrer leur réponse : {join}', {
        join: keptFields.join(', '),
      }),
  ]
    .filter(Boolean)
    .join(' — ');
}

function whatHasGone({ sanitized }: BuildResult, saved: string) {
  if (!sanitized) throw new Error('the copy was not cleaned');
  const { croppedPagesCleaned, alternatesRemoved, metadataRemoved } = sanitized;
  const x = [
    croppedPagesCleaned && t(', {croppedPagesCleaned} page(s) recadrée(s) nettoyée(s)', { croppedPagesCleaned }),
    alternatesRemoved && t(', {alternatesRemoved} image(s) de substitution retirée(s)', { alternatesRemoved }),
  ];
  return t(
    'Nettoyé : {scriptsRemoved} script(s), {attachmentsRemoved} fichier(s) joint(s), {linksRemoved} lien(s), {commentsRemoved} commentaire(s), {bookmarksRemoved} signet(s), {fieldsRemoved} champ(s), {hiddenLayersRemoved} calque(s) masqué(s) retirés{x}{x2} — {saved}',
    {
      ...sanitized,
      x: x.filter(Boolean).join(''),
      x2: metadataRemoved ? t(', métadonnées effacées') : '',
      saved,
    },
  );
}

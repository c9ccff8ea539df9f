import type { BuildResult } from '../../../core/build/build';
import { t } from '../../i18n';
import { leftOut } from '../files/saving/leftOut';

/** What is still in the copy comes first: a narrow window cuts the end off. */
export function whatWasCleaned(built: BuildResult, saved: string) {
  const { sanitized } = built;
  if (!sanitized) throw new Error('the copy was not cleaned');
  const { croppedPagesLeft, croppedPagesCleaned, alternatesRemoved, metadataRemoved, keptFields } = sanitized;
  const x = [
    croppedPagesCleaned && t(', {croppedPagesCleaned} page(s) recadrée(s) nettoyée(s)', { croppedPagesCleaned }),
    alternatesRemoved && t(', {alternatesRemoved} image(s) de substitution retirée(s)', { alternatesRemoved }),
  ];
  const done = t(
    'Nettoyé : {scriptsRemoved} script(s), {attachmentsRemoved} fichier(s) joint(s), {linksRemoved} lien(s), {commentsRemoved} commentaire(s), {bookmarksRemoved} signet(s), {fieldsRemoved} champ(s), {hiddenLayersRemoved} calque(s) masqué(s) retirés{x}{x2} — {saved}',
    {
      ...sanitized,
      x: x.filter(Boolean).join(''),
      x2: metadataRemoved ? t(', métadonnées effacées') : '',
      saved,
    },
  );
  return [
    leftOut(built, t('Nettoyé')),
    croppedPagesLeft &&
      t('À vérifier : sur {count} page(s) recadrée(s), le contenu caché n’a pas pu être retiré', {
        count: croppedPagesLeft,
      }),
    keptFields &&
      t('ces champs restent modifiables, car les pages ne peuvent pas montrer leur réponse : {join}', {
        join: keptFields.join(', '),
      }),
    done,
  ]
    .filter(Boolean)
    .join(' — ');
}

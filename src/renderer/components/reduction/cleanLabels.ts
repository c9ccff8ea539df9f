import type { CleanOptions } from '../../../core/cleaning/cleanOptions';
import { t } from '../../i18n';

interface CleanLabel {
  key: Exclude<keyof CleanOptions, 'neverEmbed'>;
  label: string;
  explanation: string;
}

/** What can leave a reduced copy. */
export const CLEAN_LABELS: readonly CleanLabel[] = [
  {
    key: 'comments',
    label: t('Commentaires'),
    explanation: t('Notes, surlignages, tampons… (les liens et les champs de formulaire restent).'),
  },
  { key: 'bookmarks', label: t('Signets'), explanation: t('Le plan du document.') },
  {
    key: 'tags',
    label: t('Balises d’accessibilité'),
    explanation: t('La structure lue par les lecteurs d’écran (à garder pour un document accessible).'),
  },
  {
    key: 'thumbnails',
    label: t('Miniatures enregistrées'),
    explanation: t('Inutiles : les lecteurs les recalculent.'),
  },
  {
    key: 'metadata',
    label: t('Métadonnées XMP'),
    explanation: t('Titre, auteur… restent dans les propriétés du document.'),
  },
  { key: 'attachments', label: t('Pièces jointes'), explanation: t('Fichiers joints au document.') },
  { key: 'scripts', label: t('Scripts'), explanation: t('JavaScript du document, des pages et des liens.') },
  {
    key: 'invalidLinks',
    label: t('Liens non valides'),
    explanation: t('Liens qui ne mènent nulle part (page absente, adresse vide ou dangereuse).'),
  },
  {
    key: 'alternates',
    label: t('Images de substitution'),
    explanation: t(
      'Variantes cachées des images (pour l’impression ou un autre écran) ; l’image affichée reste. Non coché : seules les images réduites les perdent, comme avant.',
    ),
  },
  {
    key: 'commonFonts',
    label: t('Polices courantes (Arial, Times New Roman, Calibri…)'),
    explanation: t(
      'Non coché : rien ne change, les polices restent dans le fichier. Coché : elles sont retirées et le lecteur prend celles de l’ordinateur — fichier plus léger, mais l’affichage peut changer sur un ordinateur qui ne les a pas. À ne pas cocher pour un document à archiver.',
    ),
  },
];

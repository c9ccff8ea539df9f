import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { t } from '../../i18n';

export interface SanitizeChoice {
  key: Exclude<keyof SanitizeOptions, 'allLinks' | 'formFields' | 'password'>;
  label: string;
  hint: string;
  /** What of the inventory tells how much there is of it. */
  found: keyof SanitizeInventory;
  /** The French label names things that are feminine. */
  feminine?: boolean;
}

export const SANITIZE_CHOICES: readonly SanitizeChoice[] = [
  {
    key: 'metadata',
    label: t('Propriétés et métadonnées'),
    hint: t(
      'Titre, auteur, logiciel, dates, métadonnées XMP, vignettes intégrées et données privées des logiciels de création.',
    ),
    found: 'metadata',
    feminine: true,
  },
  {
    key: 'javascript',
    label: t('Scripts et actions automatiques'),
    hint: t('JavaScript (ouverture, calculs et contrôles des formulaires), lancement de programmes.'),
    found: 'scripts',
  },
  {
    key: 'attachments',
    label: t('Fichiers joints'),
    hint: t('Pièces jointes du document et commentaires « fichier joint ».'),
    found: 'attachments',
  },
  {
    key: 'links',
    label: t('Liens vers l’extérieur'),
    hint: t(
      'Liens vers des sites web ou d’autres fichiers. Les liens internes (sommaire) sont gardés, sauf avec l’option ci-dessous.',
    ),
    found: 'links',
  },
  {
    key: 'comments',
    label: t('Tous les commentaires'),
    hint: t('Notes, surlignages, tampons, dessins… Les champs de formulaire sont gardés.'),
    found: 'comments',
  },
  {
    key: 'bookmarks',
    label: t('Signets'),
    hint: t('Plan du document (leurs titres peuvent révéler des informations).'),
    found: 'bookmarks',
  },
  {
    key: 'destinations',
    label: t('Destinations nommées'),
    hint: t('Cibles nommées des liens internes.'),
    found: 'destinations',
    feminine: true,
  },
  {
    key: 'hiddenLayers',
    label: t('Calques masqués'),
    hint: t('Contenu des calques éteints, invisible à l’écran mais présent dans le fichier.'),
    found: 'hiddenLayers',
  },
  {
    key: 'searchIndex',
    label: t('Index de recherche incorporé'),
    hint: t('Index créé par un autre logiciel pour accélérer la recherche.'),
    found: 'searchIndex',
  },
  {
    key: 'croppedContent',
    label: t('Contenu caché par le recadrage'),
    hint: t('Texte et commentaires hors de la zone visible d’une page recadrée ; la page est réduite à cette zone.'),
    found: 'croppedPages',
  },
  {
    key: 'alternates',
    label: t('Images de substitution'),
    hint: t('Variantes cachées des images (pour l’impression ou un autre écran) ; l’image affichée reste.'),
    found: 'alternates',
    feminine: true,
  },
];

/** After a label: how much of it there is, once that is known. */
export function foundHint(found: number | boolean | undefined, feminine = false) {
  if (found === undefined) return '';
  if (!found) return feminine ? t(' (aucune)') : t(' (aucun)');
  if (found === true) return feminine ? t(' (présentes)') : t(' (présent)');
  if (found === 1) return feminine ? t(' (1 trouvée)') : t(' (1 trouvé)');
  return feminine ? t(' ({n} trouvées)', { n: found }) : t(' ({n} trouvés)', { n: found });
}

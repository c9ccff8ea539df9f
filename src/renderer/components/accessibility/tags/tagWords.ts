import type { TagSearch } from '../../../../core/accessibility/tags/tagTree';
import { t, ts } from '../../../i18n';
import { optionsOf } from '../../kit/controls/fields';

const HEADINGS = [1, 2, 3, 4, 5, 6].map(n => [`H${n}`, t('titre {n}', { n })] as const);

/** What the standard types are to a reader. */
export const ROLE_NAMES: ReadonlyMap<string, string> = new Map([
  ['Document', t('document')],
  ['Part', t('partie')],
  ['Sect', t('section')],
  ['Div', t('bloc')],
  ['P', t('paragraphe')],
  ['H', t('titre')],
  ...HEADINGS,
  ['L', t('liste')],
  ['LI', t('élément de liste')],
  ['Lbl', t('puce ou numéro')],
  ['LBody', t('contenu de l’élément')],
  ['Table', t('tableau')],
  ['TR', t('ligne')],
  ['TH', t('cellule d’en-tête')],
  ['TD', t('cellule')],
  ['Figure', t('image')],
  ['Caption', t('légende')],
  ['Link', t('lien')],
  ['Span', t('texte')],
  ['Note', t('note')],
  ['Form', t('champ')],
  ['Annot', t('commentaire')],
]);

export const SEARCHES = optionsOf<TagSearch>({
  untagged: t('Contenu non balisé'),
  artifacts: t('Artefacts'),
  annotations: t('Commentaires, liens et annotations non balisés'),
});

export const NOTHING_FOUND: Record<TagSearch, string> = {
  untagged: t('Tout le texte est balisé (ou marqué comme artefact).'),
  artifacts: t('Aucun artefact.'),
  annotations: t('Chaque commentaire, lien et champ est rattaché à la structure.'),
};

export const textFailure = (x: string) => t('Lecture du texte impossible : {x}', { x });

export const ARTIFACT_TYPES = optionsOf({
  '': t('sans précision'),
  Pagination: t('pagination (en-tête, pied de page, numéro)'),
  Layout: t('mise en page (filets, encadrés)'),
  Page: t('page (traits de coupe, repères)'),
});

export const SIDES = optionsOf({
  Top: ts('haut', 'haut (côté d’une page)'),
  Bottom: t('bas'),
  Left: t('gauche'),
  Right: t('droite'),
});

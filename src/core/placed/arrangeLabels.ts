import { french } from '../i18n';

/** What can be done with several selected things. The first of them is the model. */
export const ARRANGE_LABELS = {
  left: french('Aligner à gauche'),
  right: french('Aligner à droite'),
  top: french('Aligner en haut'),
  bottom: french('Aligner en bas'),
  centerHorizontal: french('Centrer verticalement (même milieu gauche-droite)'),
  centerVertical: french('Centrer horizontalement (même milieu haut-bas)'),
  distributeHorizontal: french('Répartir horizontalement'),
  distributeVertical: french('Répartir verticalement'),
  sameWidth: french('Même largeur'),
  sameHeight: french('Même hauteur'),
  sameSize: french('Même largeur et même hauteur'),
};

export type ArrangeOperation = keyof typeof ARRANGE_LABELS;

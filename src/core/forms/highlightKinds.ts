import { french } from '../i18n';

/** Which fields are coloured on the screen. */
export const HIGHLIGHT_KINDS = {
  all: french('Tous les champs'),
  text: french('Zones de texte'),
  checkbox: french('Cases à cocher'),
  radio: french('Boutons radio'),
  list: french('Listes de choix'),
  signature: french('Champs de signature'),
  button: french('Boutons'),
  required: french('Champs obligatoires'),
};

export type HighlightKind = keyof typeof HIGHLIGHT_KINDS;

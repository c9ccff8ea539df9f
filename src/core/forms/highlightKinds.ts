import { french } from '../i18n';
import type { FieldFacts } from './formWidget';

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

/** Signatures are never coloured by it. */
export const highlightMatches = ({ type, required }: Pick<FieldFacts, 'type' | 'required'>, filter: HighlightKind) =>
  type !== 'signature' &&
  (filter === 'all' || (filter === 'required' ? required : filter === (type === 'choice' ? 'list' : type)));

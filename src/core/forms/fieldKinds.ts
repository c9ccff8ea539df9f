import { french } from '../i18n';
import type { FieldFacts } from './formWidget';

/** What messages and lists call the fields of a form. */
export const FIELD_KIND_LABELS = {
  text: french('Zone de texte'),
  checkbox: french('Case à cocher'),
  dropdown: french('Liste déroulante'),
  radio: french('Bouton radio'),
  listbox: french('Zone de liste'),
  signature: french('Champ de signature'),
  button: french('Bouton'),
};

export type FieldKind = keyof typeof FIELD_KIND_LABELS;

/** Whether the user ticks such a field. */
export const isBoxKind = (kind: string) => kind === 'checkbox' || kind === 'radio';

/** Whether the user chooses from a list. */
export const isListKind = (kind: string) => kind === 'dropdown' || kind === 'listbox';

/** Of a field as a file has it. */
export const fieldKindOf = ({ type, combo }: Pick<FieldFacts, 'type' | 'combo'>): FieldKind =>
  type === 'choice' ? (combo ? 'dropdown' : 'listbox') : type;

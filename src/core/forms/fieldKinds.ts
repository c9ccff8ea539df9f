import { french } from '../i18n';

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

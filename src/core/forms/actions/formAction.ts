// What a button, a field's trigger or the opening of a page does. Scripts and programs are not among it.

import { normalizeUrl } from '../../document/addresses';
import { french } from '../../i18n';
import { answerTexts } from '../data/answerText';
import { type FormValues, isEmptyAnswer } from '../formValue';

/** Fields go by their full names. For "reset" and "submit" none means all, and with `except` all but those named. */
export type FormAction =
  | { kind: 'none' }
  | { kind: 'reset'; fields: readonly string[]; except?: true }
  | {
      kind: 'submit';
      url: string;
      format: SubmitFormat;
      fields: readonly string[];
      except?: true;
      includeEmpty: boolean;
    }
  | { kind: 'import'; file: string }
  | { kind: 'showHide'; fields: readonly string[]; hide: boolean }
  /** One that was read from a file has only the page's number, from 1. */
  | { kind: 'goto'; pageId: string | null; pageNumber?: number }
  | { kind: 'url'; url: string }
  | { kind: 'named'; name: keyof typeof NAMED_LABELS };
export type ButtonAction = FormAction;

export type SubmitFormat = 'xfdf' | 'fdf' | 'html' | 'pdf';

/** In the order of the menu. */
export const ACTION_LABELS = {
  none: french('Aucune'),
  reset: french('Réinitialiser des champs'),
  submit: french('Soumettre le formulaire'),
  import: french('Importer des données de formulaire'),
  showHide: french('Afficher ou masquer des champs'),
  goto: french('Aller à une page'),
  url: french('Ouvrir une adresse web'),
  named: french('Commande du lecteur'),
} as const satisfies Record<FormAction['kind'], string>;

export const NAMED_LABELS = {
  Print: french('Imprimer'),
  FirstPage: french('Revenir en haut (première page)'),
  LastPage: french('Dernière page'),
  NextPage: french('Page suivante'),
  PrevPage: french('Page précédente'),
} as const;

/** Actions on the form: only they can be the target of a link or a bookmark. */
const FORM_ACTION_KINDS: readonly FormAction['kind'][] = ['showHide', 'import', 'reset', 'submit'];
export const isFormAction = ({ kind }: Pick<FormAction, 'kind'>) => FORM_ACTION_KINDS.includes(kind);

/** With its address in full, as of "www.exemple.fr"; nothing when that is no web or mail address. */
export function withFullAddress(action: FormAction): FormAction | undefined {
  if (!('url' in action)) return action;
  const url = normalizeUrl(action.url);
  return url ? { ...action, url } : undefined;
}

/** Whether a reset or a submission takes the field. A name also stands for the fields below it. */
export function takesField(name: string, fields: readonly string[], except = false): boolean {
  return fields.length === 0 || fields.some(field => name === field || name.startsWith(`${field}.`)) !== except;
}

export const submittedValues = (values: FormValues, fields: readonly string[], includeEmpty: boolean, except = false) =>
  Object.fromEntries(
    Object.entries(values).filter(
      ([name, value]) => takesField(name, fields, except) && (includeEmpty || !isEmptyAnswer(value)),
    ),
  );

/** The body of a submission in the format "html". */
export const urlEncoded = (values: FormValues) =>
  Object.entries(values)
    .flatMap(([name, value]) =>
      answerTexts(value).map(text => `${encodeURIComponent(name)}=${encodeURIComponent(text)}`),
    )
    .join('&');

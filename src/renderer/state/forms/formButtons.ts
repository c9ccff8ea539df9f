// What buttons do to the fields of a form.
import { takesField } from '../../../core/forms/actions/formAction';
import { answerAt, isSameAnswer } from '../../../core/forms/formValue';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { setStatus } from '../frame/status';
import { setAnswers } from './formAnswers';
import { formFilling } from './formFilling';
import { documentForm, formAnswers, forms } from './forms';
import { formUi } from './formUi';

export interface FieldChoice {
  /** A name also stands for the fields below it. */
  fields: readonly string[];
  /** All but those. */
  except?: boolean;
}

export const fieldsOf = (app: AppWindow, { fields, except }: FieldChoice) =>
  [...app.get(documentForm).fields.values()].filter(({ name }) => takesField(name, fields, except));

/** All fields take their default answers, or are emptied; with a choice, only these. */
export function resetForm(app: AppWindow, choice?: FieldChoice) {
  const { locked } = app.get(formUi);
  if (locked) return setStatus(app, locked);
  const present = app.get(formAnswers);
  const fields = fieldsOf(app, choice ?? { fields: [] }).filter(({ kind }) => kind);
  const changes = fields.flatMap(({ name, defaultValue }) =>
    isSameAnswer(answerAt(present, name), defaultValue) ? [] : [[name, defaultValue] as const],
  );
  if (changes.length) setAnswers(app, Object.fromEntries(changes));
  const names = new Set(fields.map(({ name }) => name));
  const refused = app.get(formFilling).refused.filter(({ widget }) => !names.has(widget.name));
  app.set(formFilling, { refused });
  setStatus(
    app,
    choice?.fields.length
      ? t('{length} champ(s) réinitialisé(s).', { length: fields.length })
      : t('Formulaire réinitialisé : champs vidés ou remis à leur valeur par défaut.'),
  );
}

/** On the screen only. */
export function showFields(app: AppWindow, names: readonly string[], hide: boolean) {
  const fields = names.length ? fieldsOf(app, { fields: names }) : [];
  app.set(forms, { shown: new Map([...app.get(forms).shown, ...fields.map(({ name }) => [name, !hide] as const)]) });
  const x = hide ? t('masqué(s)') : t('affiché(s)');
  setStatus(app, t('{length} champ(s) {x}.', { length: fields.length, x }));
}

import { takesField } from '../../../core/forms/actions/formAction';
import { withBoxValues } from '../../../core/forms/data/collectFormFields';
import { answerAt, type FormValues, isEmptyAnswer } from '../../../core/forms/formValue';
import { answerForOthers, type FormWidget } from '../../../core/forms/formWidget';
import { documentState } from '../../state/document/document';
import type { FieldChoice } from '../../state/forms/formButtons';
import type { FieldPlace } from '../../state/forms/formFilling';
import { documentForm, formAnswers } from '../../state/forms/forms';
import { formUi } from '../../state/forms/formUi';
import { formWidgets } from '../../state/forms/formWidgets';
import type { AppWindow } from '../../window/appWindow';

/** Passwords among them: to be sent is all that they are for. */
export function answersToSend(app: AppWindow): FormValues {
  const { fields, kinds } = app.get(documentForm);
  const answers = app.get(formAnswers);
  const own = Object.keys(kinds).flatMap(name => {
    const answer = answerAt(answers, name);
    return answer === undefined ? [] : [[name, answerForOthers(fields.get(name), answer)] as const];
  });
  return withBoxValues(Object.fromEntries(own), fields);
}

export interface MissingAnswer extends FieldPlace {
  widget: FormWidget;
}

/** The fields that must be filled in before the form is sent, and that the user can fill in; in the order of the pages. */
export function missingAnswers(app: AppWindow, { fields, except }: FieldChoice): MissingAnswer[] {
  const answers = app.get(formAnswers);
  const { isHidden } = app.get(formUi);
  const widgetsOf = app.get(formWidgets);
  const found = new Map<string, MissingAnswer>();
  for (const page of app.get(documentState).pages) {
    for (const [at, widget] of widgetsOf(page)?.entries() ?? []) {
      const { name, kind, required, readOnly } = widget;
      const isWanted = kind && required && !readOnly && !found.has(name) && takesField(name, fields, except);
      if (isWanted && !isHidden(widget) && isEmptyAnswer(answerAt(answers, name) ?? ''))
        found.set(name, { pageId: page.id, at, widget });
    }
  }
  return [...found.values()];
}

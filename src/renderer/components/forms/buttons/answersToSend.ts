import { takesField } from '../../../../core/forms/actions/formAction';
import { answerAt, type FormValues, isEmptyAnswer } from '../../../../core/forms/formValue';
import { type FormWidget, isUnseen, namesShown } from '../../../../core/forms/formWidget';
import { documentState } from '../../../state/document';
import type { FieldChoice } from '../../../state/formButtons';
import { documentForm, formAnswers, forms } from '../../../state/forms';
import { goTo } from '../../../state/viewer';
import type { AppWindow } from '../../../window/appWindow';

/** Of the present pages, in their order. */
function widgetsOf(app: AppWindow) {
  const { pages, sources } = app.get(documentState);
  const { read } = app.get(forms);
  const formOf = new Map(sources.map(source => [source.id, read.get(source)]));
  return pages.flatMap(({ sourceId, pageIndex }, index) =>
    (formOf.get(sourceId)?.widgets.get(pageIndex) ?? []).map(widget => ({ index, widget })),
  );
}

/** Passwords among them: to be sent is all that they are for. A box that is ticked answers with its own value. */
export function answersToSend(app: AppWindow): FormValues {
  const answers = app.get(formAnswers);
  const boxes = new Map(widgetsOf(app).map(({ widget }) => [widget.name, widget.exportValue]));
  const { fields } = app.get(documentForm);
  return Object.fromEntries(
    [...fields.values()].flatMap(({ name, kind }) => {
      const answer = kind && answerAt(answers, name);
      return answer === undefined ? [] : [[name, answer === true ? boxes.get(name) || answer : answer]];
    }),
  );
}

export interface MissingAnswer {
  /** Of its page, from 0. */
  index: number;
  widget: FormWidget;
}

/** The fields that must be filled in before the form is sent, and that the user can fill in. */
export function missingAnswers(app: AppWindow, { fields, except }: FieldChoice): MissingAnswer[] {
  const answers = app.get(formAnswers);
  const { shown } = app.get(forms);
  const found = new Map<string, MissingAnswer>();
  for (const { index, widget } of widgetsOf(app)) {
    const { name, kind, required, readOnly } = widget;
    const isMissing = kind && required && !readOnly && isEmptyAnswer(answerAt(answers, name) ?? '');
    const isSeen = shown.get(name) ?? !isUnseen(widget);
    if (isMissing && isSeen && !found.has(name) && takesField(name, fields, except)) found.set(name, { index, widget });
  }
  return [...found.values()];
}

export const namesOf = (missing: readonly MissingAnswer[]) => namesShown(missing.map(({ widget }) => widget));

export const goToField = (app: AppWindow, { index }: MissingAnswer) => goTo(app, index);

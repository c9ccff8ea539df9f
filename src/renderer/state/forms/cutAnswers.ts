import { isCutOff } from '../../../core/forms/answers/isCutOff';
import { answerAt, type FormValues } from '../../../core/forms/formValue';
import { namesShown } from '../../../core/forms/formWidget';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { formWidgets } from './formWidgets';

/** Names the fields that can't show the whole of their answer, at one of their places. Empty if all can. */
export function cutAnswers(app: Pick<AppWindow, 'get'>, answers: FormValues): string {
  const widgets = app.get(documentState).pages.flatMap(page => app.get(formWidgets)(page) ?? []);
  const cut = widgets.filter(widget => {
    const answer = answerAt(answers, widget.name);
    return typeof answer === 'string' && isCutOff(widget, answer);
  });
  const names = namesShown([...new Map(cut.map(widget => [widget.name, widget])).values()]);
  return (
    names &&
    t('Réponse(s) trop longue(s) pour leur champ, dont la fin ne sera ni visible ni imprimée : {names}.', { names })
  );
}

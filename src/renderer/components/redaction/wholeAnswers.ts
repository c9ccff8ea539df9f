// A field that lies partly under a zone goes with all of its answer, which its cover wouldn't show.
import type { PageRef } from '../../../core/document/pageRef';
import { answerAt, isEmptyAnswer } from '../../../core/forms/formValue';
import { type FormWidget, isUnseen, namesShown } from '../../../core/forms/formWidget';
import { type Rect, shareInside } from '../../../core/geometry/geometry';
import { fieldsUnder } from '../../../core/redaction/fieldsUnder';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { documentState, sourceLookup } from '../../state/document/document';
import { formWidgets } from '../../state/forms/formWidgets';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';

/** The filled-in fields of which the zone covers only so much of their boxes. */
const MOST_COVERED = 0.9;

/**
 * Walks the page's form widgets and keeps those that hold an answer, aren't unseen, and are
 * touched by the zone without being nearly covered by it. With a limit of 0.9, a box covered by
 * half is kept, while one covered by 95 % is left out.
 */
export function answersBeside({ get }: Pick<AppWindow, 'get'>, page: PageRef, zone: Rect): FormWidget[] {
  const view = sizeIn(get(sourceLookup)(page.sourceId), page)?.view;
  const { formValues } = get(documentState).extras;
  // Without a view for the page the list is empty, so the filter never runs; that is what makes
  // the cast of view further down hold.
  return (view ? (get(formWidgets)(page) ?? []) : []).filter(widget => {
    // An answer from the document state goes before the widget's own value, which serves when the
    // state gives null or undefined.
    const value = answerAt(formValues, widget.name) ?? widget.value;
    return (
      !isEmptyAnswer(value) &&
      !isUnseen(widget) &&
      shareInside(widget.rect, zone) < MOST_COVERED &&
      fieldsUnder([widget], [zone], view as Rect).length > 0
    );
  });
}

export function tellAnswersBeside(app: AppWindow, page: PageRef, zone: Rect) {
  const fields = answersBeside(app, page, zone);
  // Looks for the zone object itself, not an equal one, so this must run after the zone has been
  // put into the page's redactions.
  const isMarked = app.get(documentState).pages.some(({ redactions }) => redactions.includes(zone));
  if (!fields.length || !isMarked) return;
  setStatus(
    app,
    t(
      '{count|Un champ partira avec toute sa réponse|Des champs partiront avec toutes leurs réponses}, même hors de la zone : {names}.',
      { count: fields.length, names: namesShown(fields) },
    ),
  );
}

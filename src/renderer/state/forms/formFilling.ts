// What the user is writing into a form and the document doesn't have yet. It lives here: a field goes when its page
// leaves the view.
import type { DocumentExtras } from '../../../core/document/extras';
import type { PageRef } from '../../../core/document/pageRef';
import type { DocumentForm } from '../../../core/forms/documentForm';
import { answerAt, type FormValue, isSameAnswer } from '../../../core/forms/formValue';
import type { FormWidget } from '../../../core/forms/formWidget';
import type { Point } from '../../../core/geometry/geometry';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';
import { isLocked } from '../document/protection';
import type { Typing } from '../typing/typing';
import { goTo, shownPages } from '../viewer/viewer';
import { changeQuietly } from './afterTyping';
import { drawLater } from './changedWidgets';
import { documentForm, formAnswers, forms, formsAreRead } from './forms';

/** Among the fields of its page, from 0: their ids are others once a protected document has been saved. */
export interface FieldPlace {
  pageId: string;
  at: number;
}

/** In the page's own space. */
export interface ClickedPlace {
  page: PageRef;
  point: Point;
}

export interface TypedAnswer extends FieldPlace {
  widget: FormWidget;
  text: string;
}

/** A text that is no answer to its field, and stays there until the user has put it right. */
export interface RefusedAnswer extends TypedAnswer {
  message: string;
  /** What the document has instead. */
  stored: FormValue | undefined;
}

/** What a typed text makes of the document's settings: the same ones where it is refused, or nothing new. */
export type TakeAnswer = (
  typed: TypedAnswer,
  extras: DocumentExtras,
  form: DocumentForm,
) => { extras: DocumentExtras; refusal?: string };

export const formFilling = defineSlice({
  /** The field with the focus. Its page keeps its layers when it leaves the view, so that the keys still reach it. */
  focused: null as FieldPlace | null,
  /** Before any field could answer: which one is meant is known once they do. */
  clicked: null as ClickedPlace | null,
  /** A field that gets the focus as soon as its page is there. */
  sought: null as FieldPlace | null,
  /** In the field that has the focus; nothing while it shows what the document has. */
  typed: null as TypedAnswer | null,
  refused: [] as readonly RefusedAnswer[],
  /** Of these, the one that has just been refused, until something else is typed. */
  told: null as FieldPlace | null,
  /** These two come with the page's layer: no start should have to load what checks and calculates. */
  take: null as TakeAnswer | null,
  remember: null as ((text: string, field: FormWidget) => void) | null,
});

/** Whatever is clicked now answers, or is no field. */
export const fieldsAnswer = derive(
  ({ get }) => [get(formsAreRead), get(forms).read.size, get(formFilling).take],
  (areRead, count, take) => areRead && (!count || !!take),
);

/** The refused answers on present pages whose field has not been answered in another way. */
export const refusedAnswers = derive(
  ({ get }) => {
    const { refused } = get(formFilling);
    return [refused, get(documentState).pages, refused.length ? get(formAnswers) : {}];
  },
  (refused, pages, answers) => {
    const standing = refused.filter(
      ({ pageId, widget: { name }, stored }) =>
        pages.some(({ id }) => id === pageId) && isSameAnswer(answerAt(answers, name), stored),
    );
    return standing.length === refused.length ? refused : standing;
  },
);

export const isAt = (place: FieldPlace | null, { pageId, at }: FieldPlace) =>
  place?.pageId === pageId && place.at === at;

/** What stands in a field and the document doesn't have. */
export const writtenAt = (app: AppWindow, place: FieldPlace) =>
  [app.get(formFilling).typed, ...app.get(refusedAnswers)].find(answer => answer && isAt(answer, place));

/** `text` is null once the field shows what the document has. */
export function typeAnswer(app: AppWindow, place: FieldPlace & { widget: FormWidget }, text: string | null) {
  const before = app.get(formFilling);
  const refused = before.refused.filter(other => !isAt(other, place));
  const isRight = refused.length === before.refused.length && !before.told;
  const type = () =>
    app.set(formFilling, {
      typed: text === null ? null : { ...place, text },
      ...(!isRight && { refused, told: null }),
    });
  // With the first letter, the document has something to lose.
  const isUnsaved = app.get(documentState).dirty || (before.typed && text !== null);
  if (isRight && isUnsaved) changeQuietly(app, type);
  else type();
}

/** What was typed joins the document with all that follows from it, as one step; or it is refused, and stays in its field. */
export function finishAnswer(app: AppWindow) {
  const { typed, take, remember, refused } = app.get(formFilling);
  if (!typed || !take) return;
  const { extras } = app.get(documentState);
  const taken = take(typed, extras, app.get(documentForm));
  const refusal = taken.refusal && {
    ...typed,
    message: taken.refusal,
    stored: answerAt(app.get(formAnswers), typed.widget.name),
  };
  const isNew = taken.extras !== extras;
  // First: a document that has nothing unsaved for a moment loses its recovery copy.
  if (isNew) {
    drawLater(app, taken.extras.formValues);
    app.doc.updateExtras(() => taken.extras);
  }
  app.set(formFilling, { typed: null, ...(refusal && { refused: [...refused, refusal], told: refusal }) });
  // What stands in a locked document is to be read nowhere else on the disk.
  if (isNew && !app.get(isLocked)) remember?.(typed.text, typed.widget);
}

export const answerTyping: Typing = {
  extras: derive(
    ({ get }) => [get(formFilling).typed, get(formFilling).take, get(documentForm)],
    (typed, take, form) => extras => (typed && take ? take(typed, extras, form).extras : extras),
  ),
  isUnsaved: derive(
    ({ get }) => [get(formFilling).typed, get(refusedAnswers)],
    (typed, refused) => !!typed || refused.length > 0,
  ),
  finish: finishAnswer,
};

/** Brings a field into view, and gives it the focus. */
export function goToField(app: AppWindow, { pageId, at }: FieldPlace) {
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  const shown = app.get(shownPages);
  if (shown && !shown.includes(index)) goTo(app, index);
  app.set(formFilling, { sought: { pageId, at } });
}

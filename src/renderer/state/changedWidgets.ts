// The widgets whose look is no longer that of their file: pictures of the page leave them out, and a layer draws them.
import type { PageRef } from '../../core/document/pageRef';
import { answerAt, type FormValue, type FormValues, isSameAnswer } from '../../core/forms/formValue';
import { type FormWidget, isUnseen } from '../../core/forms/formWidget';
import { useSlice } from '../window/hooks';
import { derive } from '../window/slices';
import { documentState, sourceLookup } from './document';
import { forms } from './forms';

export interface ChangedWidget {
  widget: FormWidget;
  answer: FormValue;
  /** A button may hide it, or show what the file hides. */
  isSeen: boolean;
}

type Shown = ReadonlyMap<string, boolean>;

const NONE: readonly ChangedWidget[] = [];
/** By the widgets of a page. */
const latest = new WeakMap<
  readonly FormWidget[],
  { values: FormValues; shown: Shown; changed: readonly ChangedWidget[] }
>();

function findChanged(widgets: readonly FormWidget[], values: FormValues, shown: Shown): readonly ChangedWidget[] {
  return widgets.flatMap(widget => {
    const { name, value, password } = widget;
    const answer = (password ? undefined : answerAt(values, name)) ?? value;
    const isSeen = shown.get(name) ?? !isUnseen(widget);
    const isOther = isSeen === isUnseen(widget) || (isSeen && !isSameAnswer(answer, value));
    return isOther ? [{ widget, answer, isSeen }] : [];
  });
}

const isSame = (a: ChangedWidget | undefined, b: ChangedWidget | undefined) =>
  a?.widget === b?.widget && a?.isSeen === b?.isSeen && isSameAnswer(a?.answer, b?.answer);

/** The same list as long as nothing on the page has changed. */
function changedOn(widgets: readonly FormWidget[], values: FormValues, shown: Shown) {
  const last = latest.get(widgets);
  if (last?.values === values && last.shown === shown) return last.changed;
  const found = findChanged(widgets, values, shown);
  const before = last?.changed ?? NONE;
  const changed = found.length === before.length && found.every((one, at) => isSame(one, before[at])) ? before : found;
  latest.set(widgets, { values, shown, changed });
  return changed;
}

/** Null for a page without fields, and until the forms are read. */
const formWidgets = derive(
  ({ get }) => [get(forms).read, get(sourceLookup)],
  (read, sourceOf) =>
    ({ sourceId, pageIndex }: PageRef) => {
      const source = sourceOf(sourceId);
      return (source && read.get(source)?.widgets.get(pageIndex)) ?? null;
    },
);

export const useFormWidgets = (page: PageRef) => useSlice(formWidgets, widgetsOf => widgetsOf(page));

const changedWidgets = derive(
  ({ get }) => [get(formWidgets), get(documentState).extras.formValues, get(forms).shown],
  (widgetsOf, values, shown) => (page: PageRef) => {
    const widgets = widgetsOf(page);
    return widgets ? changedOn(widgets, values, shown) : NONE;
  },
);

export const useChangedWidgets = (page: PageRef) => useSlice(changedWidgets, changedOf => changedOf(page));

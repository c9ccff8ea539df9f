// Loaded with the first form.
import type { FormValue, FormValues } from '../../../core/forms/formValue';
import { type FormWidget, isShown } from '../../../core/forms/formWidget';
import type { HighlightKind } from '../../../core/forms/highlightKinds';
import { t } from '../../i18n';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { documentState, followNotice } from '../document/document';
import { authorRights } from '../document/protection';
import { setAnswers } from './formAnswers';
import { formFilling } from './formFilling';
import { fieldHighlight } from './formSettings';
import { documentForm, forms } from './forms';

/** What the layer of the fields knows of the window. */
export interface FormUi {
  /** Why nothing can be filled in; null when it can. */
  locked: string | null;
  /** What was answered since the files were opened; all other fields show what their file has. */
  values: FormValues;
  setValue(name: string, value: FormValue): void;
  /** The names of the calculated fields. */
  calculated: ReadonlySet<string>;
  isHidden(widget: FormWidget): boolean;
  /** Which fields are coloured; null for none. */
  highlight: HighlightKind | null;
}

const calculatedNames = derive(
  ({ get }) => [get(documentForm).calculated],
  calculated => new Set(calculated.map(({ name }) => name)),
);

const whyLocked = derive(
  ({ get }) => [get(documentState).following, get(authorRights).fillingDenied],
  (following, denied) =>
    following ? followNotice : denied ? t('L’auteur de ce document interdit de remplir ses champs.') : null,
);

/** Stays the same function whatever is answered: a new one would have all fields drawn again. */
const valueSetter = derive(
  app => [app],
  app => (name: string, value: FormValue) => {
    app.set(formFilling, { told: null });
    setAnswers(app, { [name]: value });
  },
);

/** Stays the same function until a button shows or hides a field. */
export const hiddenFields = derive(
  ({ get }) => [get(forms).shown],
  shown => (widget: FormWidget) => !isShown(widget, shown),
);

export const formUi = derive(
  app => [
    app.get(valueSetter),
    app.get(whyLocked),
    app.get(documentState).extras.formValues,
    app.get(calculatedNames),
    app.get(hiddenFields),
    app.get(fieldHighlight).on ? app.get(fieldHighlight).kind : null,
  ],
  (setValue, locked, values, calculated, isHidden, highlight): FormUi => ({
    locked,
    values,
    setValue,
    calculated,
    isHidden,
    highlight,
  }),
);

export const useFormUi = () => useSlice(formUi);

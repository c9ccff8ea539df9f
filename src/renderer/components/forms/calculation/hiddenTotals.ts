/*
 * Finds the results that nobody would see: it drops names that are shown or that feed another
 * calculation, then looks at the places of the rest on the pages. The cheap tests on names come
 * first, so the widgets of all pages are gathered only if a name is left.
 */
import { dependencies } from '../../../../core/forms/calculation/fieldCalculation';
import { isHiddenInFile } from '../../../../core/forms/formWidget';
import { documentState } from '../../../state/document/document';
import { documentForm, forms } from '../../../state/forms/forms';
import { formWidgets } from '../../../state/forms/formWidgets';
import type { AppWindow } from '../../../window/appWindow';

/** Of calculated fields, those that are hidden wherever they stand, though no other calculation needs them. */
export function hiddenTotals(app: AppWindow, names: readonly string[]): readonly string[] {
  const { calculated, unknown } = app.get(documentForm);
  const read = new Set(calculated.flatMap(({ calculation }) => dependencies(calculation)));
  // For 'a.b.c' this looks up 'a', 'a.b' and 'a.b.c'. One unknown calculation without `reads` may
  // need whatever field there is, so it makes every name count as read.
  const isRead = (name: string) =>
    // A group's name means all fields below it.
    name.split('.').some((_, at, parts) => read.has(parts.slice(0, at + 1).join('.'))) ||
    unknown.some(({ reads }) => !reads.length || reads.some(start => name.startsWith(start)));

  const { shown } = app.get(forms);
  const totals = names.filter(name => !shown.get(name) && !isRead(name));
  if (!totals.length) return totals;
  const widgets = app.get(documentState).pages.flatMap(page => app.get(formWidgets)(page) ?? []);
  return totals.filter(total => {
    const places = widgets.filter(({ name }) => name === total);
    // `every` is true for an empty list, so a field with no widget at all would pass as hidden
    // without the test of the length.
    return places.length > 0 && places.every(isHiddenInFile);
  });
}

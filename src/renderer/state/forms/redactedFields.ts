import type { FormValues } from '../../../core/forms/formValue';
import { fieldsUnder } from '../../../core/redaction/fieldsUnder';
import { adoptForeignRedactions, withContentZones } from '../../../core/redaction/zones';
import { sizeIn } from '../../pdf/opening/source';
import { derive } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { formWidgets } from './formWidgets';

/**
 * The names of the fields that have a place under a marked zone, also one of another program: their answers never leave
 * the document. Marks of other programs are found with its comments.
 */
export const redactedFields = derive(
  ({ get }) => [get(documentState).pages, get(formWidgets), get(sourceLookup)],
  (pages, widgetsOf, sourceOf): ReadonlySet<string> =>
    new Set(
      adoptForeignRedactions(pages).flatMap(page => {
        const { redactions } = withContentZones(page).record;
        const view = redactions.length ? sizeIn(sourceOf(page.sourceId), page)?.view : undefined;
        return view ? fieldsUnder(widgetsOf(page) ?? [], redactions, view) : [];
      }),
    ),
);

export const withoutFields = (values: FormValues, names: ReadonlySet<string>): FormValues =>
  Object.fromEntries(Object.entries(values).filter(([name]) => !names.has(name)));

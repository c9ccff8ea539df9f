// The fields of a page as all parts of the window know them: those of its file, with what the user has made.
import type { PageRef } from '../../../core/document/pageRef';
import type { FormWidget } from '../../../core/forms/formWidget';
import { totalRotation } from '../../../core/geometry/pageSize';
import { sizeIn } from '../../pdf/opening/source';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { changedFieldNames, documentForm, forms, hasForm, widgetsInFile } from './forms';

interface JoinedPage {
  page: PageRef;
  widgets: readonly FormWidget[] | null;
}

/** The last list of each page, as long as it has the same fields. */
const lists = new WeakMap<object, Map<string, readonly FormWidget[]>>();

function sameList(page: PageRef, inFile: readonly FormWidget[], found: readonly FormWidget[]) {
  const owner = page.fields.length ? page.fields : inFile;
  const known = lists.get(owner) ?? new Map<string, readonly FormWidget[]>();
  lists.set(owner, known);
  const before = known.get(page.id);
  if (before?.length === found.length && found.every((widget, at) => widget === before[at])) return before;
  known.set(page.id, found);
  return found;
}

/**
 * The fields of a page as the user has them, in the order in which one passes from one to the next. Null for a page
 * without any, and until the forms are read.
 */
export const formWidgets = derive(
  ({ get }) => [
    get,
    get(forms).read,
    get(sourceLookup),
    get(forms).records,
    get(documentForm),
    get(changedFieldNames),
    get(documentState).extras.fieldTabOrder,
    get(documentState).extras.manualTabOrder,
  ],
  (get, read, sourceOf, records, form, said, fieldTabOrder, manualTabOrder) => {
    /** Of the page in the document: in a view that is turned, the order stays. */
    function turnOf(page: PageRef) {
      const size = sizeIn(sourceOf(page.sourceId), page);
      const { rotation } = get(documentState).pages.find(({ id }) => id === page.id) ?? page;
      return size ? totalRotation(size, rotation) : rotation;
    }
    const joined = new Map<string, JoinedPage>();
    function join(page: PageRef): readonly FormWidget[] | null {
      const source = sourceOf(page.sourceId);
      if (!source || (hasForm(source) && !read.has(source))) return null;
      const inFile = widgetsInFile(read, source, page.pageIndex);
      if (!records) return inFile.length ? inFile : null;
      const isAsInFile = !page.fields.length && !(said.size && inFile.some(({ name }) => said.has(name)));
      const present = isAsInFile ? inFile : records.joinWidgets({ ...page, widgets: inFile }, form, said);
      if (present.length === 0) return null;
      const ordered = records.inTabOrder(present, { fieldTabOrder, manualTabOrder }, page.id, () => turnOf(page));
      return ordered === inFile ? inFile : sameList(page, inFile, ordered);
    }
    return (page: PageRef) => {
      const before = joined.get(page.id);
      if (before && isSameForm(before.page, page)) return before.widgets;
      const widgets = join(page);
      joined.set(page.id, { page, widgets });
      return widgets;
    };
  },
);

const isSameForm = (a: PageRef, b: PageRef) =>
  a.fields === b.fields &&
  a.sourceId === b.sourceId &&
  a.pageIndex === b.pageIndex &&
  a.rotation === b.rotation &&
  a.size === b.size;

export const useFormWidgets = (page: PageRef) => useSlice(formWidgets, widgetsOf => widgetsOf(page));

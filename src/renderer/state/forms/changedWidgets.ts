// The widgets whose look is no longer that of their file: pictures of the page leave them out, and a layer draws them.
import { useMemo } from 'react';
import { intersect } from '../../../core/document/geometry';
import type { PageRef } from '../../../core/document/pageRef';
import { totalRotation } from '../../../core/document/pageSize';
import { answerAt, type FormValue, type FormValues, isSameAnswer } from '../../../core/forms/formValue';
import { bringsAnswer, type FormWidget, isNew, isShown, isUnseen } from '../../../core/forms/formWidget';
import { sizeIn } from '../../pdf/opening/source';
import { useSlice } from '../../window/hooks';
import { defineSlice, derive } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { documentForm, forms, hasForm, namesSaid, widgetsInFile } from './forms';

export interface ChangedWidget {
  widget: FormWidget;
  answer: FormValue;
  /** A button may hide it, or show what the file hides. */
  isSeen: boolean;
  /** Of the page's picture, which would show something else through the new look. */
  isLeftOut: boolean;
  /** It is what its file shows, but an added object lies over the page's picture there, and under its fields. */
  isCovered?: true;
}

export const widgetLooks = defineSlice({
  /** They show something though they are empty: `emptyLooks` of the core tells. */
  speaking: new Set() as ReadonlySet<FormWidget>,
  /** There has been a picture of a present answer of theirs. */
  drawn: new Set() as ReadonlySet<FormWidget>,
});

type State = readonly [
  values: FormValues,
  shown: ReadonlyMap<string, boolean>,
  looks: { speaking: ReadonlySet<FormWidget>; drawn: ReadonlySet<FormWidget> },
];

const NONE: readonly ChangedWidget[] = [];
/** By the widgets of a page, or its records where none is left. */
const latest = new WeakMap<object, { state: State; changed: readonly ChangedWidget[] }>();

function findChanged(widgets: readonly FormWidget[], [values, shown, looks]: State): readonly ChangedWidget[] {
  return widgets.flatMap(widget => {
    const { name, value, password, record } = widget;
    const answer = (password ? undefined : answerAt(values, name)) ?? value;
    const isSeen = isShown(widget, shown);
    // Once it is out of the page's picture, it stays so: an undo would only have the page drawn anew.
    const isOut = looks.drawn.has(widget) && (bringsAnswer(widget) || looks.speaking.has(widget));
    const isNotDrawn = widget.isUndrawn || widget.isMisdrawn;
    const isRemade = !!record?.origin && !!widget.isMisdrawn;
    const isOther =
      isRemade || isSeen === isUnseen(widget) || (isSeen && (isOut || isNotDrawn || !isSameAnswer(answer, value)));
    return isOther ? [{ widget, answer, isSeen, isLeftOut: !isNew(widget) && (isRemade || isOut || !isSeen) }] : [];
  });
}

/** Those that the user has deleted. The file still shows them. */
function findDeleted({ fields }: PageRef, inFile: readonly FormWidget[]): readonly ChangedWidget[] {
  const deleted = new Set(fields.flatMap(field => (field.deleted ? field.origin : [])));
  if (deleted.size === 0) return NONE;
  return inFile.flatMap(widget =>
    deleted.has(widget.id) ? { widget, answer: widget.value, isSeen: false, isLeftOut: true } : [],
  );
}

const isSame = (a: ChangedWidget | undefined, b: ChangedWidget | undefined) =>
  a?.widget === b?.widget &&
  a?.isSeen === b?.isSeen &&
  a?.isLeftOut === b?.isLeftOut &&
  isSameAnswer(a?.answer, b?.answer);

/** The same list as long as nothing on the page has changed. */
function changedOn(page: PageRef, widgets: readonly FormWidget[] | null, inFile: readonly FormWidget[], state: State) {
  const owner = widgets ?? page.fields;
  const last = latest.get(owner);
  if (last && state.every((part, at) => part === last.state[at])) return last.changed;
  const found = [...findDeleted(page, inFile), ...findChanged(widgets ?? [], state)];
  const before = last?.changed ?? NONE;
  const changed = found.length === before.length && found.every((one, at) => isSame(one, before[at])) ? before : found;
  latest.set(owner, { state, changed });
  return changed;
}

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
    get(namesSaid),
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

export const changedWidgets = derive(
  ({ get }) => [
    get(formWidgets),
    get(forms).read,
    get(sourceLookup),
    get(documentState).extras.formValues,
    get(forms).shown,
    get(widgetLooks),
  ],
  (widgetsOf, read, sourceOf, ...state) =>
    (page: PageRef) => {
      const widgets = widgetsOf(page);
      if (!widgets && !page.fields.length) return NONE;
      return changedOn(page, widgets, widgetsInFile(read, sourceOf(page.sourceId), page.pageIndex), state);
    },
);

/** With those on which something was added to the page. */
export function useChangedWidgets(page: PageRef): readonly ChangedWidget[] {
  const changed = useSlice(changedWidgets, changedOf => changedOf(page));
  const widgets = useFormWidgets(page);
  const { objects } = page;
  const key = coveredBy(objects, widgets ?? [])
    .map(({ id }) => id)
    .join(' ');
  return useMemo(() => {
    const covered = new Set(key.split(' '));
    const known = new Set(changed.map(({ widget }) => widget));
    const others = (widgets ?? []).filter(widget => covered.has(widget.id) && !known.has(widget));
    if (others.length === 0) return changed;
    const unchanged = others.map(
      (widget): ChangedWidget => ({ widget, answer: widget.value, isSeen: true, isLeftOut: true, isCovered: true }),
    );
    return [...changed, ...unchanged];
  }, [changed, widgets, key]);
}

const coveredBy = (objects: PageRef['objects'], widgets: readonly FormWidget[]) =>
  objects.length
    ? widgets.filter(widget => !isUnseen(widget) && objects.some(({ rect }) => intersect(rect, widget.rect)))
    : [];

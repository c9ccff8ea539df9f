// The widgets whose look is no longer that of their file: pictures of the page leave them out, and a layer draws them.
import { useMemo } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import { answerAt, type FormValue, type FormValues, isEmptyAnswer, isSameAnswer } from '../../../core/forms/formValue';
import { bringsAnswer, type FormWidget, isNew, isShown, isUnseen } from '../../../core/forms/formWidget';
import { intersect } from '../../../core/geometry/geometry';
import type { AppWindow } from '../../window/appWindow';
import { useSlice } from '../../window/hooks';
import { defineSlice, derive } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { documentForm, forms, widgetsInFile } from './forms';
import { formWidgets, useFormWidgets } from './formWidgets';

export interface ChangedWidget {
  widget: FormWidget;
  answer: FormValue;
  /** A button may hide it, or show what the file hides. */
  isSeen: boolean;
  /** Of the page's picture, which would show something else through the new look. */
  isLeftOut: boolean;
  /**
   * The widget is what its file shows, but an added object lies over the page's picture there, and under its fields.
   */
  isCovered?: true;
}

export const widgetLooks = defineSlice({
  /** Widgets that show something though they are empty: `emptyLooks` of the core tells. */
  speaking: new Set() as ReadonlySet<FormWidget>,
  /** Widgets of whose present answer there has been a picture. */
  drawn: new Set() as ReadonlySet<FormWidget>,
  /** While someone types on: pages go on with the answers `before`, as long as the document has those of `now`. */
  later: null as { before: FormValues; now: FormValues } | null,
});

/** The answers by which pages are drawn. The others are seen in their controls alone, for a moment. */
export const drawnAnswers = derive(
  ({ get }) => [get(documentState).extras.formValues, get(widgetLooks).later],
  (present, later) => (later?.now === present ? later.before : present),
);

/** Answers that replace nothing on the page need not be drawn before the user stops typing. */
export function drawLater(app: AppWindow, now: FormValues) {
  const { formValues } = app.get(documentState).extras;
  const before = app.get(drawnAnswers);
  const inFile = app.get(documentForm).values;
  const speaking = new Set(Array.from(app.get(widgetLooks).speaking, ({ name }) => name));
  const isNothing = (name: string) =>
    !speaking.has(name) && isEmptyAnswer(answerAt(before, name) ?? answerAt(inFile, name) ?? '');
  const changed = Object.keys(now).filter(name => !isSameAnswer(answerAt(formValues, name), answerAt(now, name)));
  app.set(widgetLooks, { later: changed.every(isNothing) ? { before, now } : null });
}

type State = readonly [
  values: FormValues,
  shown: ReadonlyMap<string, boolean>,
  speaking: ReadonlySet<FormWidget>,
  drawn: ReadonlySet<FormWidget>,
];

const NONE: readonly ChangedWidget[] = [];
/** By the widgets of a page, or its records where none is left. */
const latest = new WeakMap<object, { state: State; changed: readonly ChangedWidget[] }>();

function findChanged(
  widgets: readonly FormWidget[],
  [values, shown, speaking, drawn]: State,
): readonly ChangedWidget[] {
  return widgets.flatMap(widget => {
    const { name, value, password, record } = widget;
    const answer = (password ? undefined : answerAt(values, name)) ?? value;
    const isSeen = isShown(widget, shown);
    // Once it is out of the page's picture, it stays so: an undo would only have the page drawn anew.
    const isOut = drawn.has(widget) && (bringsAnswer(widget) || speaking.has(widget));
    const isNotDrawn = widget.isUndrawn || widget.isMisdrawn;
    const isRemade = !!record?.origin && !!widget.isMisdrawn;
    const isOther =
      isRemade || isSeen === isUnseen(widget) || (isSeen && (isOut || isNotDrawn || !isSameAnswer(answer, value)));
    return isOther ? [{ widget, answer, isSeen, isLeftOut: !isNew(widget) && (isRemade || isOut || !isSeen) }] : [];
  });
}

/** The widgets of fields that the user has deleted. The file still shows them. */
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

/** The changed widgets of a page: the same list as long as nothing on it has changed. */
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

export const changedWidgets = derive(
  ({ get }) => [
    get(formWidgets),
    get(forms).read,
    get(sourceLookup),
    get(drawnAnswers),
    get(forms).shown,
    get(widgetLooks).speaking,
    get(widgetLooks).drawn,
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

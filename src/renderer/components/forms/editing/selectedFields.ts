/*
 * Finds the pages and fields that the editing commands work on. formPage joins a displayed page
 * with its source, size and fields; pageInWork and selectedFields are both built on it and differ
 * in how they pick the page. All of it is read afresh from the slices at each call, so a result is
 * a snapshot and goes stale after a change.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import type { FormField } from '../../../../core/forms/fields/formField';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { selection, selectPlaced } from '../../../state/selection';
import { displayPages, viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';

/** A page as its user sees it, with its fields. */
export function formPage(app: AppWindow, isIt: (page: PageRef, index: number) => boolean) {
  // Without a match the index is -1, the page undefined, and the result undefined.
  const index = app.get(displayPages).findIndex(isIt);
  const page = app.get(displayPages)[index];
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  if (!size) return undefined;
  return {
    id: page.id,
    source,
    /** From 1. */
    number: index + 1,
    fields: app.get(fieldsOn)(page),
    sheet: { size, rotation: page.rotation },
    rotation: totalRotation(size, page.rotation),
  };
}

/** The one in view, unless it is said. */
export function pageInWork(app: AppWindow, pageId?: string) {
  // `current` counts from 0, unlike the `number` that formPage returns.
  const { current } = app.get(viewPosition);
  return formPage(app, ({ id }, index) => (pageId === undefined ? index === current : id === pageId));
}

/** In the order in which they were chosen. Nothing when none is there any more. */
export function selectedFields(app: AppWindow) {
  // Going through the chosen ids rather than the page's fields keeps the order: ids b, a give b, a
  // even if the page holds a, b. Ids without a field are dropped.
  const { fields: selected } = app.get(selection);
  const page = selected && formPage(app, ({ id }) => id === selected.pageId);
  const present = new Map(page?.fields.map(field => [field.id, field]));
  const fields = selected?.ids.flatMap((id): FormField | [] => present.get(id) ?? []) ?? [];
  return page && fields.length ? { page, fields } : undefined;
}

export const selectFields = (app: AppWindow, pageId: string, fields: readonly FormField[]) =>
  selectPlaced(
    app,
    'fields',
    pageId,
    fields.map(({ id }) => id),
  );

/** All radio buttons of a name, on any page. */
export const radioGroup = (app: AppWindow, name: string): readonly FormField[] =>
  app.get(documentState).pages.flatMap(page =>
    app
      .get(fieldsOn)(page)
      .filter(field => field.kind === 'radio' && field.name === name),
  );

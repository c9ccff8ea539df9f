import type { Pages } from '../../document/pageList';
import { placeOf } from '../../document/pageRef';
import type { FormField } from './formField';

/** Whether the record takes its widget in the file out of the field that it had. */
export const leavesField = ({ origin, deleted, name, read }: FormField) =>
  origin !== undefined && (deleted === true || (read !== undefined && name !== read.name));

/** The widgets that are in their field on none of these pages any more, behind the ids of their files. */
export function widgetsLeft(pages: Pages): readonly string[] {
  const leaving = pages.flatMap(page =>
    page.fields.flatMap(field =>
      leavesField(field) ? { place: placeOf(page), widget: `${page.sourceId} ${field.origin}` } : [],
    ),
  );
  if (leaving.length === 0) return [];
  const shown = countOf(pages.map(placeOf));
  const gone = countOf(leaving.map(({ widget }) => widget));
  return [...new Set(leaving.flatMap(({ place, widget }) => (gone.get(widget) === shown.get(place) ? widget : [])))];
}

function countOf(texts: readonly string[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return counts;
}

/*
 * Adds to two sets in widgetLooks: `speaking` gets empty fields that the reader of empty looks has
 * picked out, `drawn` those whose pictures are settled. Each change puts a new Set in place of the
 * old one.
 */
import { isEmptyAnswer } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';
import { widgetLooks } from '../../../state/forms/changedWidgets';
import type { AppWindow } from '../../../window/appWindow';

const noted = new WeakSet<readonly FormWidget[]>();

/** Before the first answer of a page: its picture need not be drawn anew for fields that show nothing yet. */
export async function noteEmptyLooks(
  app: AppWindow,
  source: DocumentSource,
  pageIndex: number,
  widgets: readonly FormWidget[],
) {
  if (noted.has(widgets)) return;
  // Noted before the first await, so that a second call with the same list ends at once while the
  // first still reads.
  noted.add(widgets);
  const [{ emptyLooks: readLooks }, doc] = await Promise.all([
    import('../../../../core/forms/file/emptyLook'),
    editableDoc(source),
  ]);
  const empty = widgets.filter(({ value }) => isEmptyAnswer(value));
  const ids = await readLooks(doc.getPage(pageIndex), new Set(empty.map(({ id }) => id)), createPauses());
  const found = empty.filter(({ id }) => ids.has(id));
  // Read only after the awaits: an earlier copy would drop what other pages have added meanwhile.
  const { speaking } = app.get(widgetLooks);
  if (found.length) app.set(widgetLooks, { speaking: new Set([...speaking, ...found]) });
}

/** Only now the page's picture does without the old answers. */
export function noteDrawn(app: AppWindow, pictures: readonly { widget: FormWidget; picture?: unknown }[]) {
  const { drawn } = app.get(widgetLooks);
  // Undefined means that there is no result yet; null is a result too and counts as drawn.
  const widgets = pictures.flatMap(({ widget, picture }) => (picture === undefined ? [] : widget));
  // With A noted, a list of A and B sets both; the same list again sets nothing, which spares the
  // state a needless change.
  if (widgets.some(widget => !drawn.has(widget))) app.set(widgetLooks, { drawn: new Set([...drawn, ...widgets]) });
}

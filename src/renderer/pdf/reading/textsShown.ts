/*
 * Pairs each text that textsOfLooks finds on a page with the rectangle where it now stands, and
 * drops those left without one. Comments are matched to the document's annotations by index,
 * widgets to the form widgets by object id.
 */
import { annotationBounds } from '../../../core/comments/shape/bounds';
import type { PageRef } from '../../../core/document/pageRef';
import type { FormWidget } from '../../../core/forms/formWidget';
import { nameAt, objectAt, objectId } from '../../../core/pdf/objects';
import { rectOf } from '../../../core/pdf/pageBoxes';
import { textsOfLooks } from '../../../core/text/annotationLooks';
import type { DocumentSource } from '../opening/source';
import type { ShownAnswer } from './search';

/** What the stamps, signatures and buttons of a page say by their looks alone, as far as the document still has them. */
export async function textsShown(
  { pageIndex, annotations, takenComments }: PageRef,
  source: DocumentSource | undefined,
  widgets: readonly FormWidget[],
): Promise<ShownAnswer[]> {
  const doc = await source?.editable.catch(() => undefined);
  if (!doc || source?.damaged) return [];
  return textsOfLooks(doc.getPage(pageIndex)).flatMap(({ dict, index, ref, text }) => {
    const isComment = nameAt(dict, 'Subtype') !== 'Widget';
    const widget = ref && widgets.find(({ id }) => id === objectId(ref));
    // A widget with a record, or of another type than button or signature, gives no answer.
    const isUnchanged = !widget?.record && (widget?.type === 'button' || widget?.type === 'signature');
    const comment = annotations.find(({ origin }) => origin === index);
    // A taken comment that no annotation has as its origin gets no rectangle: the one in the file
    // no longer counts.
    const isTaken = takenComments?.some(taken => taken.index === index);
    const inFile = isTaken ? undefined : rectOf(objectAt(dict, 'Rect'));
    const rect = isComment ? (comment ? annotationBounds(comment) : inFile) : isUnchanged ? widget?.rect : undefined;
    return rect ? { rect, answer: text, ...(isComment && { isComment }) } : [];
  });
}

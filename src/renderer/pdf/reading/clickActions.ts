import type { FormAction } from '../../../core/forms/actions/formAction';
import { type DocumentSource, editableDoc } from '../opening/source';

/**
 * What a click on a button or a link of a file does, in this order; by the `objectId` of its annotation. `pageNumberOf`
 * gives the number in the document of a page of the file, if it is there.
 */
export async function clickActions(
  source: DocumentSource,
  annotationId: string,
  pageNumberOf?: (pageIndex: number) => number | undefined,
): Promise<FormAction[]> {
  const [{ readActions }, { resolverOf }, { asDict, refOfId }, doc] = await Promise.all([
    import('../../../core/forms/actions/actionDict'),
    import('../../../core/links/destinations'),
    import('../../../core/pdf/objects'),
    editableDoc(source),
  ]);
  const ref = refOfId(annotationId);
  const annotation = ref && asDict(doc.context.lookup(ref));
  if (!annotation) return [];
  return readActions(annotation, destination => {
    const target = resolverOf(doc).resolve(destination);
    return target ? pageNumberOf?.(target.pageIndex) : undefined;
  });
}

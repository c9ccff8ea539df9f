// What a file has readers do.
import type { FormAction } from '../../../core/forms/actions/formAction';
import type { FilePageActions } from '../../../core/forms/actions/pageActions';
import type { FieldDetails } from '../../../core/forms/fields/fieldDetails';
import type { PDFObject } from '../../../core/pdf/pdflib';
import { type DocumentSource, editableDoc } from '../opening/source';

/** Gives the number in the document of a page of the file, if it is there. */
type PageNumberOf = (pageIndex: number) => number | undefined;

async function readerOf(source: DocumentSource, pageNumberOf: PageNumberOf = () => undefined) {
  const [{ resolverOf }, doc] = await Promise.all([import('../../../core/links/destinations'), editableDoc(source)]);
  function numberOf(destination: PDFObject | undefined) {
    const target = resolverOf(doc).resolve(destination);
    return target ? pageNumberOf(target.pageIndex) : undefined;
  }
  return { doc, numberOf };
}

/** On a click on a button or a link, in this order; by the `objectId` of its annotation. */
export async function clickActions(
  source: DocumentSource,
  annotationId: string,
  pageNumberOf?: PageNumberOf,
): Promise<FormAction[]> {
  const [{ readActions }, { asDict, refOfId }, { doc, numberOf }] = await Promise.all([
    import('../../../core/forms/actions/actionDict'),
    import('../../../core/pdf/objects'),
    readerOf(source, pageNumberOf),
  ]);
  const ref = refOfId(annotationId);
  const annotation = ref && asDict(doc.context.lookup(ref));
  return annotation ? readActions(annotation, numberOf) : [];
}

/** What `FormWidget` doesn't tell of a field; by the `objectId` of its widget. */
export async function fieldDetails(
  source: DocumentSource,
  widgetId: string,
  pageNumberOf: PageNumberOf,
): Promise<FieldDetails> {
  const [{ readFieldDetails }, { doc, numberOf }] = await Promise.all([
    import('../../../core/forms/fields/readFieldDetails'),
    readerOf(source, pageNumberOf),
  ]);
  return readFieldDetails(doc, widgetId, numberOf);
}

/** When a page opens and closes. */
export async function filePageActions(
  source: DocumentSource,
  pageIndex: number,
  pageNumberOf: PageNumberOf,
): Promise<FilePageActions> {
  const [{ readPageActions }, { doc, numberOf }] = await Promise.all([
    import('../../../core/forms/actions/pageActions'),
    readerOf(source, pageNumberOf),
  ]);
  const page = doc.getPages()[pageIndex];
  return page ? readPageActions(page.node, numberOf) : {};
}

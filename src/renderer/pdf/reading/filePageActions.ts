import type { FilePageActions } from '../../../core/forms/actions/pageActions';
import { type DocumentSource, editableDoc } from '../opening/source';

/** `pageNumberOf` gives the number in the document of a page of the file, if it is there. */
export async function filePageActions(
  source: DocumentSource,
  pageIndex: number,
  pageNumberOf: (pageIndex: number) => number | undefined,
): Promise<FilePageActions> {
  const [{ readPageActions }, { resolverOf }, doc] = await Promise.all([
    import('../../../core/forms/actions/pageActions'),
    import('../../../core/links/destinations'),
    editableDoc(source),
  ]);
  const page = doc.getPages()[pageIndex];
  if (!page) return {};
  return readPageActions(page.node, destination => {
    const target = resolverOf(doc).resolve(destination);
    return target ? pageNumberOf(target.pageIndex) : undefined;
  });
}

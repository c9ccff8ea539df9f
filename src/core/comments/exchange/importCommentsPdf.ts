import type { Binaries } from '../../document/binaries';
import { lastXref, openPdf } from '../../pdf/openPdf';
import type { ImportedComments } from './importedComments';
import { importPages } from './importPages';

/** The comments of another version of the document, each for the same place. Whether they still fit there is to be seen. */
export async function importCommentsPdf(
  bytes: Uint8Array,
  password: string | undefined,
  pageCount: number,
  binaries: Pick<Binaries, 'keep'>,
): Promise<ImportedComments> {
  const doc = await openPdf(bytes, password);
  const found = await importPages(doc.getPages().entries(), pageCount, binaries);
  const byPage = Array.from(found.byPage, ([index, comments]) => {
    return [index, comments.map(comment => ({ ...comment, migrated: 'unset' as const }))] as const;
  });
  return { ...found, byPage: new Map(byPage), ...(!lastXref(doc) && { isIncomplete: true }) };
}

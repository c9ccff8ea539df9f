import { type FileLinks, NO_FILE_LINKS } from '../../../core/document/fileLinks';
import { placeholderId } from '../../../core/document/pageRef';
import { withPauses } from '../../../core/pdf/steps';
import { createPauses } from '../drawing/inTurn';
import { type DocumentSource, editableDoc } from '../opening/source';

const known = new WeakMap<DocumentSource, Map<number, FileLinks>>();

/** The links of a page; nothing until `readFileLinks` has read them. */
export const knownFileLinks = (source: DocumentSource, pageIndex: number) => known.get(source)?.get(pageIndex);

/**
 * The links of one page, read once: all pages of a manual take more than a second. A page that can't be read has none.
 */
export async function readFileLinks(source: DocumentSource, pageIndex: number): Promise<FileLinks> {
  const read = knownFileLinks(source, pageIndex) ?? (await readLinks(source, pageIndex).catch(() => NO_FILE_LINKS));
  const ofSource = known.get(source) ?? new Map<number, FileLinks>();
  // The first reading counts: a second one gives other ids.
  const links = ofSource.get(pageIndex) ?? read;
  known.set(source, ofSource.set(pageIndex, links));
  return links;
}

async function readLinks(source: DocumentSource, pageIndex: number): Promise<FileLinks> {
  const [{ readForeignLinks, readNewLinks }, { resolverOf }, doc] = await Promise.all([
    import('../../../core/links/linkAnnotations'),
    import('../../../core/links/destinations'),
    editableDoc(source),
  ]);
  await withPauses(resolverOf(doc).readNames(), createPauses());
  const page = doc.getPages()[pageIndex];
  if (!page) return NO_FILE_LINKS;
  return {
    own: readNewLinks(page, placeholderId),
    nameless: readNewLinks(page, placeholderId, false),
    foreign: readForeignLinks(page, placeholderId),
  };
}

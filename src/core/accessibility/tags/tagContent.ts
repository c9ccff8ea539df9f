import { t } from '../../i18n';
import { asDict, asNumber, entryAt, itemsAt, numberAt, setEntry, setList } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { structureRoot } from '../../structure/mergeStructure';
import { pageMcids } from '../../structure/tagChanges';
import { walkTags } from '../../structure/walkTags';
import { salvagePageText } from '../../text/readPageText';
import { addTag } from './editTree';
import { containerAt, lastOf, locate, onlyDocument, pathOf, type TagWithParents } from './locateTag';
import type { TagPath } from './tagTree';

/**
 * A new element takes over content of a page, at the end of `parentPath` or of the document. `shown` holds what the
 * numbers had where they were chosen. Gives its path.
 */
export function tagContent(
  doc: PDFDocument,
  pageIndex: number,
  shown: ReadonlyMap<number, string>,
  role: string,
  parentPath?: TagPath,
): TagPath {
  if (!shown.size) throw new Error(t('aucun contenu balisable dans la sélection'));
  const page = doc.getPages()[pageIndex];
  if (!page) throw new Error(t('page introuvable'));
  const texts = textsOf(page);
  if ([...shown].some(([mcid, text]) => texts.get(mcid) !== withoutSpaces(text)))
    throw new Error(t('le document a été modifié : enregistrez-le, puis sélectionnez de nouveau ce texte'));

  const document = onlyDocument(doc);
  const parent = containerAt(doc, parentPath ?? (document ? [0] : []));
  takeOut(doc, page, shown, parent);
  const mcids = [...shown.keys()].sort((a, b) => a - b);
  const path = addTag(doc, pathOf(parent), role);
  const element = lastOf(locate(doc, path)).dict;
  setEntry(element, 'Pg', page.ref);
  setEntry(element, 'K', mcids.length > 1 ? mcids : mcids[0]);
  return path;
}

/** What the page's own content shows under each number, without spaces. */
function textsOf(page: PDFPage): Map<number, string> {
  const texts = new Map(Array.from(pageMcids(page), mcid => [mcid, '']));
  for (const { mcid, cells } of salvagePageText(page).allRuns) {
    if (mcid === undefined) continue;
    texts.set(
      mcid,
      cells.reduce((text, cell) => text + withoutSpaces(cell.text), texts.get(mcid) ?? ''),
    );
  }
  return texts;
}

const withoutSpaces = (text: string) => text.replace(/\s/g, '');

/** Elements that are left with nothing go, except those around the new one. */
function takeOut(doc: PDFDocument, { ref }: PDFPage, mcids: ReadonlyMap<number, unknown>, kept: TagWithParents) {
  const { context } = doc;
  const root = structureRoot(doc);
  const gone = new Set<unknown>();
  // From the last to the first, each comes after those in it.
  for (const { element, page } of root ? [...walkTags(root)].reverse() : []) {
    const kids = itemsAt(element, 'K').map(entry => {
      const kid = context.lookup(entry);
      const dict = asDict(kid);
      const isOfPage = (entryAt(dict, 'Pg') ?? page) === ref && !entryAt(dict, 'Stm');
      const isTaken = isOfPage && mcids.has(asNumber(kid) ?? numberAt(dict, 'MCID') ?? -1);
      return { entry, isTaken, isGone: gone.has(kid) };
    });
    const left = kids.filter(({ isTaken, isGone }) => !isTaken && !isGone);
    if (left.length === kids.length) continue;
    setList(
      element,
      'K',
      left.map(({ entry }) => entry),
    );
    const hasLost = kids.some(({ isTaken }) => isTaken);
    if (hasLost && !left.length && !kept.some(({ dict }) => dict === element)) gone.add(element);
  }
}

import { pruneResources } from '../content/resources';
import { labelsFromFiles } from '../document/pageLabels';
import type { PageRef } from '../document/pageRef';
import { destOf, NamedDestinations, resolverOf, writeNamedDests } from '../links/destinations';
import { outlineNodes } from '../links/outlineTree';
import { beginBelow } from '../links/writeOutline';
import { labelsOfOpened, writePageLabels } from '../pages/storedPageLabels';
import { borrowingContext } from '../pdf/borrowingContext';
import { refsFrom } from '../pdf/cleanup';
import { cloneDirect } from '../pdf/cloneDirect';
import { emptyDocument } from '../pdf/emptyDocument';
import { lentAt } from '../pdf/lentObjects';
import { asDict, deleteEntries, entryAt, holderOf, itemsAt, nameText, setEntry, setList } from '../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject, PDFPageLeaf, PDFRef } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import type { Share } from '../pdf/share';
import { writePageTree } from '../pdf/writePageTree';
import type { Build, BuildOptions, BuildResult } from './build';
import type { Shares } from './createShares';
import { nothingLost } from './nothingLost';
import type { OpenedFiles } from './openSources';
import { OF_WHOLE, plainPagesOf } from './plainPages';

/**
 * The short way to parts of a file that only hold pages as they are. All that a page shows is lent to its part; what is
 * said of the file as a whole comes from the first such part, which goes through all stages.
 */
export function createPlainParts(docs: OpenedFiles, options: BuildOptions, shares: ReadonlyMap<string, Shares>) {
  const [[id, doc] = [], ...others] = docs;
  if (!id || !doc || others.length) return undefined;
  const isPlain = plainPagesOf(doc, options);
  const shareOf = shares.get(id);
  if (!isPlain || !shareOf) return undefined;
  const labels = new Map([[id, labelsOfOpened(doc)]]);
  let first: Example | undefined;

  /** Undefined where the stages are needed. */
  const build = async (records: readonly PageRef[]): Promise<BuildResult | undefined> => {
    const indexes = records.map(record => record.pageIndex);
    if (!first || new Set(indexes).size < records.length || !records.every(isPlain)) return undefined;
    const share = shareOf(indexes, indexes, options.extras);
    const outline = entryAt(share?.catalog, 'Outlines');
    // All bookmarks belong to these pages, and are not copies to change.
    if (!share || (outline instanceof PDFRef && !share.objects.has(outline))) return undefined;
    const out = partOf(share, indexes, first.out);
    writePageLabels(out, labelsFromFiles(records, labels));
    return {
      ...nothingLost(),
      ...first.told,
      bytes: await savePdf(out, { version: first.version, hasNothingNew: true }),
    };
  };

  /** From a part that has gone through the stages. */
  const learn = ({ out, infoBefore, info, pages, result }: Build, version: string) => {
    const isExample = infoBefore.openPage === info.openPage && pages.every(({ record }) => isPlain(record));
    if (!isExample) return;
    const { wasArchive, attachmentsLeft } = result;
    first ??= { out, version, told: { wasArchive, attachmentsLeft } };
  };
  return { build, learn };
}

interface Example {
  /** The same of all parts. */
  told: Pick<BuildResult, 'wasArchive' | 'attachmentsLeft'>;
  out: PDFDocument;
  version: string;
}

function partOf(share: Share, indexes: readonly number[], first: PDFDocument) {
  const { doc, catalog } = share;
  const context = borrowingContext(doc.context);
  // The numbers below are those of objects of the first part.
  context.largestObjectNumber = first.context.largestObjectNumber;
  const out = emptyDocument(context);
  const isLost = (dict: PDFDict | undefined) => {
    const page = dict && resolverOf(doc).pageIndexOf(destOf(dict));
    return page !== undefined && !indexes.includes(page);
  };
  const refs = indexes.map(index => {
    const { node, ref } = doc.getPage(index);
    context.assign(ref, cloneDirect(withoutLinks(node, isLost), context));
    return ref;
  });
  writePageTree(out, refs);
  pruneResources(out.getPages());
  sayTheSame(out, first);
  writeBookmarks(out, share, isLost);
  setEntry(catalog, 'Names', share.ownAt(catalog, 'Names'));
  writeNamedDests(out, new NamedDestinations(catalog).all);
  return out;
}

/** The page with what it inherits, and without the links that `goes` names. */
function withoutLinks(node: PDFDict, goes: (link: PDFDict | undefined) => boolean) {
  const page = node.clone();
  for (const key of PDFPageLeaf.InheritableEntries) setEntry(page, key, entryAt(holderOf(node, key), key));
  deleteEntries(page, 'Parent', 'PieceInfo', 'DPart');
  const links = itemsAt(node, 'Annots');
  if (links.length) {
    setList(
      page,
      'Annots',
      links.filter(link => !goes(asDict(node.context.lookup(link)))),
    );
  }
  return page;
}

function sayTheSame(out: PDFDocument, first: PDFDocument) {
  const { Info, ID } = first.context.trailerInfo;
  const said = first.catalog.entries().filter(([key]) => OF_WHOLE.has(nameText(key)));
  for (const [key, value] of said) out.catalog.set(key, value);
  for (const ref of refsFrom(first.context, [Info, ...said.map(([, value]) => value)])) {
    if (!lentAt(out.context, ref)) out.context.assign(ref, first.context.lookup(ref) as PDFObject);
  }
  Object.assign(out.context.trailerInfo, { Info, ID });
  const opening = entryAt(first.catalog, 'OpenAction');
  if (opening instanceof PDFArray)
    setEntry(out.catalog, 'OpenAction', [out.getPage(0).ref, ...opening.asArray().slice(1)]);
}

/** Bookmarks that stand above others stay when their own page is lost. */
function writeBookmarks(out: PDFDocument, { catalog, objects }: Share, isLost: (dict: PDFDict) => boolean) {
  const lost = new Set<PDFDict>();
  for (const [ref, object] of objects) {
    const dict = object as PDFDict;
    if (isLost(dict)) {
      deleteEntries(dict, 'A', 'Dest');
      lost.add(dict);
    }
    out.context.assign(ref, dict);
  }
  setEntry(out.catalog, 'Outlines', entryAt(catalog, 'Outlines'));
  if (lost.size) beginBelow(outlineNodes(out), lost);
}

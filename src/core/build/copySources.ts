/*
 * Copies the pages that the records name out of the opened source files into the output, and pairs
 * each record with its new page. References are reserved for all pages first, then each source
 * gets one SourceCopy, and then the page tree is written in the order of the records. Copies that
 * were cut are cleared of leftovers last, when their pages are in place. The sources and placed
 * pages that come back are what later stages work on.
 */
import { accessibilitySteps } from '../accessibility/storedAccessibility';
import { pruneResources } from '../content/resources';
import { firstPlaces, type PageRef, sourceIdsOf } from '../document/pageRef';
import { pageSpans } from '../document/pageSpans';
import { layersOfFiles } from '../document/readLayers';
import { t } from '../i18n';
import { takesOut } from '../pageObjects/objectEdit';
import { deleteEntries, itemsAt } from '../pdf/objects';
import { isLostPage } from '../pdf/openPdf';
import type { PDFDocument, PDFRef } from '../pdf/pdflib';
import { type Heirs, SourceCopy } from '../pdf/sourceCopy';
import { atOnce } from '../pdf/steps';
import { writePageTree } from '../pdf/writePageTree';
import { withContentZones } from '../redaction/zones';
import { isTagged } from '../structure/mergeStructure';
import type { Build, BuildOptions, BuildSource, PlacedPage } from './build';
import type { Shares } from './createShares';
import type { OpenedFiles } from './openSources';

/** Gives every record its page in the output. */
export async function copySources(
  out: PDFDocument,
  docs: OpenedFiles,
  records: readonly PageRef[],
  options: BuildOptions,
  step: Build['step'],
  tagging: boolean | undefined,
  shares?: ReadonlyMap<string, Shares>,
): Promise<Pick<Build, 'sources' | 'pages'>> {
  const { context } = out;
  // What layers hide, and a picture that was deleted, may stand once more where drawing programs keep their own data.
  const losesLayers = (id: string) =>
    options.flatten?.layers
      ? layersOfFiles(docs.get(id) as PDFDocument).length > 0
      : Object.values(options.extras?.layerEdits?.[id] ?? {}).some(({ flatten }) => flatten === false);
  // The step messages count in the order of these ids, and so does the list of sources, since a
  // Map keeps the order of insertion.
  const ids = sourceIdsOf(records, docs.keys());
  // This marks whole files: one layer edit whose `flatten` is exactly false makes each page taken
  // from that file count as redacted below. An edit that leaves `flatten` undefined does not.
  const losing = new Set(ids.filter(losesLayers));
  // The references exist before any page does, so the copy of one source can be given heirs that
  // another source brings. A page that two records take gets two references.
  const places = records.map(record => ({
    record,
    pageIndex: record.pageIndex,
    ref: context.nextRef(),
    isRedacted: record.redactions.length > 0 || record.objectEdits.some(takesOut) || losing.has(record.sourceId),
  }));
  // Stops before anything is copied. A print goes on without this check.
  if (!options.isPrint) refuseLostPages(docs, records, options);

  const copies = new Map<string, SourceCopy>();
  for (const id of ids) {
    const doc = docs.get(id) as PDFDocument;
    step(`copie des pages du fichier source ${copies.size + 1}/${ids.length}${isTagged(doc) ? ', balisé' : ''}`);
    const own = places.filter(place => place.record.sourceId === id);
    const heirs = heirsOf(id, places);
    const indexes = own.map(place => place.pageIndex);
    // Undefined when no shares were prepared or when all pages of the file are taken. Replaced
    // pages count as arrivals, because links to them have an heir to go to.
    const share = shares?.get(id)?.(indexes, [...indexes, ...heirs.keys()], options.extras);
    copies.set(
      id,
      new SourceCopy(
        doc,
        out,
        own,
        heirs,
        share,
        options.dropsTags || losesTags(doc, tagging) ? ['StructTreeRoot'] : [],
      ),
    );
  }

  // `out.getPage(index)` below relies on this order: record 0 is page 1, whatever file it comes
  // from.
  writePageTree(
    out,
    places.map(place => place.ref),
  );
  for (const copy of copies.values()) {
    if (!copy.isCut) continue;
    if (copy.lacksPages) pruneResources(copy.pages());
    // Drawing programs keep their whole document there.
    for (const { node } of copy.pages()) deleteEntries(node, 'PieceInfo', 'DPart');
    // What a header is drawn with may also hold the whole header, for the program that has made it.
    if (copy.isRedacted) for (const { dict } of copy.streams()) deleteEntries(dict, 'PieceInfo');
  }

  const sources = Array.from(copies, ([id, copy]): BuildSource => ({ id, copy }));
  const pages = places.map(({ record }, index): PlacedPage => {
    // Read from the source by its old index, while `page` is found by its new place. Both are
    // kept, because redacted areas are worked out on the source page.
    const sourcePage = (copies.get(record.sourceId) as SourceCopy).source.getPage(record.pageIndex);
    const page = out.getPage(index);
    return {
      ...withContentZones(record),
      number: index + 1,
      page,
      sourcePage,
      annots: itemsAt(page.node, 'Annots'),
      takenWidgets: new Map(),
      fieldWidgets: new Map(),
    };
  });
  return { sources, pages };
}

/** All are made anew, or the user wants none: then those go that were made for him. */
const losesTags = (doc: PDFDocument, tagging: boolean | undefined) =>
  tagging || (tagging === false && atOnce(accessibilitySteps(doc)).structure === 'editor');

/**
 * Maps the index of each replaced page of this source to the page that now stands for it: if a
 * record at reference R replaces index 3, the map holds 3 → R. Where several records replace one
 * page, the one that `firstPlaces` names counts. A page that replaces itself needs no heir.
 */
function heirsOf(sourceId: string, places: readonly { record: PageRef; ref: PDFRef }[]): Heirs {
  if (!places.some(({ record }) => record.replaces?.length)) return new Map();
  const idOf = firstPlaces(places.map(({ record }) => record));
  return new Map(
    places.flatMap(({ record, ref }) =>
      (record.replaces ?? [])
        .filter(page => page.sourceId === sourceId && idOf(sourceId, page.pageIndex) === record.id)
        .filter(page => record.sourceId !== sourceId || record.pageIndex !== page.pageIndex)
        .map(page => [page.pageIndex, ref] as const),
    ),
  );
}

function refuseLostPages(docs: OpenedFiles, records: readonly PageRef[], { names }: BuildOptions) {
  // A page is lost when its file is not open, when its index lies past the end, or when
  // `isLostPage` says so.
  const lost = records.filter(({ sourceId, pageIndex }) => {
    const page = docs.get(sourceId)?.getPages()[pageIndex];
    return !page || isLostPage(page);
  });
  const [first] = lost;
  if (!first) return;
  const { sourceId } = first;
  // The message speaks of the first file with lost pages. The set drops repeats: indexes 4, 2 and
  // 4 give pages 3 and 5, and the plural.
  const pages = new Set(lost.filter(page => page.sourceId === sourceId).map(({ pageIndex }) => pageIndex + 1));
  throw new Error(
    t(
      '{n|La page|Les pages} {pages} de « {name} » {n|est endommagée|sont endommagées}. {n|Supprimez-la|Supprimez-les} pour enregistrer les autres.',
      { n: pages.size, pages: pageSpans([...pages].sort((a, b) => a - b)), name: names?.get(sourceId) ?? sourceId },
    ),
  );
}

import { isTagged } from '../accessibility/mergeStructure';
import { pruneResources } from '../content/resources';
import { firstPlaces, type PageRef, sourceIdsOf } from '../document/pageRef';
import { applyGroups, chooseGroups } from '../forms/file/formGroups';
import { prepareForm } from '../forms/file/rebuildAcroForm';
import { t } from '../i18n';
import { deleteEntries, itemsAt, setEntries, setEntry } from '../pdf/objects';
import { hasLockedAttachments, isLostPage, openPdf } from '../pdf/openPdf';
import { type PDFDict, type PDFDocument, PDFPageTree, type PDFRef } from '../pdf/pdflib';
import { type Heirs, SourceCopy } from '../pdf/sourceCopy';
import { atOnce } from '../pdf/steps';
import { PasswordError } from '../protection/passwordError';
import type { Build, BuildOptions, BuildSource, PlacedPage, Sources } from './build';

/** A reader finds a page without reading all before it. */
const KIDS_PER_NODE = 50;

/** Gives every record its page in the output. */
export async function copySources(
  out: PDFDocument,
  files: Sources,
  records: readonly PageRef[],
  options: BuildOptions,
  step: Build['step'],
): Promise<Pick<Build, 'sources' | 'pages'>> {
  const { context } = out;
  const places = records.map(record => ({
    record,
    pageIndex: record.pageIndex,
    ref: context.nextRef(),
    isRedacted: record.redactions.length > 0,
  }));

  const ids = sourceIdsOf(records, files.keys());
  const docs = new Map<string, PDFDocument>();
  for (const [index, id] of ids.entries()) {
    const bytes = files.get(id);
    if (!bytes) throw new Error(`Source introuvable : ${id}`);
    step(`lecture du fichier source ${index + 1}/${files.size} (${Math.round(bytes.length / 1024)} Ko)`);
    const doc = await openSource(id, bytes, options.passwords?.get(id));
    const missing = places.find(({ pageIndex, record }) => {
      if (record.sourceId !== id) return false;
      const page = doc.getPages()[pageIndex];
      return !page || isLostPage(page);
    });
    if (missing)
      throw new Error(
        t('La page {page} de « {name} » est endommagée. Supprimez-la pour enregistrer les autres.', {
          page: missing.pageIndex + 1,
          name: options.names?.get(id) ?? id,
        }),
      );

    prepareForm(doc);
    docs.set(id, doc);
  }
  const all = [...docs.values()];
  const groups = options.formGroups ? ids.map(id => options.formGroups?.get(id)) : atOnce(chooseGroups(all));
  atOnce(applyGroups(all, groups));

  const copies = new Map<string, SourceCopy>();
  for (const [id, doc] of docs) {
    step(`copie des pages du fichier source ${copies.size + 1}/${ids.length}${isTagged(doc) ? ', balisé' : ''}`);
    const own = places.filter(place => place.record.sourceId === id);
    copies.set(id, new SourceCopy(doc, out, own, heirsOf(id, places)));
  }

  writePageTree(
    out,
    places.map(place => place.ref),
  );
  for (const copy of copies.values()) {
    if (!copy.isCut) continue;
    if (copy.leftOut.length) pruneResources(copy.pages());
    // Drawing programs keep their whole document there.
    for (const { node } of copy.pages()) deleteEntries(node, 'PieceInfo', 'DPart');
  }

  const sources = Array.from(copies, ([id, copy]): BuildSource => ({ id, copy }));
  const pages = places.map(({ record }, index): PlacedPage => {
    const sourcePage = (copies.get(record.sourceId) as SourceCopy).source.getPage(record.pageIndex);
    const page = out.getPage(index);
    return { record, page, sourcePage, annots: itemsAt(page.node, 'Annots'), takenWidgets: new Map() };
  });
  return { sources, pages };
}

function heirsOf(sourceId: string, places: readonly { record: PageRef; ref: PDFRef }[]): Heirs {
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

async function openSource(id: string, bytes: Uint8Array, password: string | undefined) {
  try {
    const doc = await openPdf(bytes, password);
    if (hasLockedAttachments(doc)) throw new PasswordError();
    return doc;
  } catch (error) {
    if (error instanceof PasswordError) error.sourceId = id;
    throw error;
  }
}

/** Before the document is first asked for its pages, which it then remembers. */
function writePageTree({ catalog, context }: PDFDocument, pages: readonly PDFRef[]) {
  let level = pages.map(ref => ({ ref, count: 1 }));
  do {
    const kids = level;
    level = [];
    for (let first = 0; first < kids.length; first += KIDS_PER_NODE) {
      const group = kids.slice(first, first + KIDS_PER_NODE);
      const node = PDFPageTree.withContext(context);
      const parent = { ref: context.register(node), count: group.reduce((sum, kid) => sum + kid.count, 0) };
      setEntries(node, { Kids: group.map(kid => kid.ref), Count: parent.count });
      for (const { ref } of group) setEntry(context.lookup(ref) as PDFDict, 'Parent', parent.ref);
      level.push(parent);
    }
  } while (level.length > 1);
  setEntry(catalog, 'Pages', level[0]?.ref);
}

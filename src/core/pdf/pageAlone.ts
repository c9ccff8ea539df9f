import { joinBytes } from '../../shared/joinBytes';
import { forEachDirect, reachableRefs } from './cleanup';
import type { Pause } from './file/readFile';
import { asDict, deleteEntries, dictAt, entryAt, holderOf, nameAt, setEntries, setEntry } from './objects';
import {
  PDFCatalog,
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  PDFPageLeaf,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from './pdflib';
import { type Begun, endOfFile, HEADER, ONLY_HEADER, writeObjects } from './writeNumbered';

/** A page as a file of its own, in which every object keeps its number: what names annotations and layers still fits. */
export interface PageAlone {
  /** What an edit needs of it: the images have no data. */
  file: readonly Uint8Array[];
  /** How the whole file begins, images first; `restOfPage` gives its end. */
  start: readonly Uint8Array[];
  begun: Begun;
}

/** Entries that show nothing, and may lead through the whole document. */
const UNSEEN = ['AF', 'Kids', 'Metadata', 'PieceInfo', 'SD', 'Thumb'];
/** Glyphs, fonts and images may have these names too. */
const SHORT_KEYS = ['AF', 'SD'];

/** Takes a page out of a document, which stays as it is. All parts share the data of its streams. */
export async function pageAlone(
  doc: PDFDocument,
  { ref, node }: { ref: PDFRef; node: PDFPageLeaf },
  pause: Pause = () => undefined,
): Promise<PageAlone> {
  const { root, objects } = await onlyPages(doc, new Map([[ref, withOwnEntries(node)]]), pause);
  const images = emptyImages(objects);

  const start = await writeObjects(images, ONLY_HEADER, { all: objects, pause });
  const file = await writeObjects(objects, ONLY_HEADER, { pause });
  return {
    file: [HEADER, ...file.parts, endOfFile(file.begun, root)],
    start: [HEADER, ...start.parts],
    begun: start.begun,
  };
}

/** A page as a file of its own, whole, and without what lies on it. */
export async function pageAsFile(doc: PDFDocument, { ref, node }: { ref: PDFRef; node: PDFPageLeaf }) {
  const page = withOwnEntries(node);
  deleteEntries(page, 'AA', 'Annots', 'StructParents', 'Tabs', 'Trans');
  const { root, objects } = await onlyPages(doc, new Map([[ref, page]]), () => undefined);
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER);
  return joinBytes([HEADER, ...parts, endOfFile(begun, root)]);
}

/** Some pages as a file of their own, with what lies on them. Its parts share the data of its streams. */
export async function pagesAsFile(doc: PDFDocument, pages: readonly PDFPage[]): Promise<Uint8Array[]> {
  const { root, objects } = await onlyPages(
    doc,
    new Map(pages.map(({ ref, node }) => [ref, withOwnEntries(node)])),
    () => undefined,
  );
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER);
  return [HEADER, ...parts, endOfFile(begun, root)];
}

/** A document as if its file hid nothing of its pages, for who reads their text: their images have no data. */
export async function withoutCrops(doc: PDFDocument, pause: Pause = () => undefined): Promise<Uint8Array<ArrayBuffer>> {
  const pages = new Map(doc.getPages().map(({ ref, node }) => [ref, withOwnEntries(node)]));
  for (const page of pages.values()) deleteEntries(page, 'CropBox');
  const { root, objects } = await onlyPages(doc, pages, pause);
  emptyImages(objects);
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER, { pause });
  return joinBytes([HEADER, ...parts, endOfFile(begun, root)]);
}

function withOwnEntries(node: PDFPageLeaf) {
  const page = node.clone();
  for (const key of PDFPageLeaf.InheritableEntries) setEntry(page, key, entryAt(holderOf(node, key), key));
  deleteEntries(page, 'B', 'DPart', ...UNSEEN);
  return page;
}

/** Gives them as they were. */
function emptyImages(objects: Map<PDFRef, PDFObject>) {
  const images = new Map([...objects].filter(([, object]) => object instanceof PDFStream && holdsNoText(object)));
  for (const [ref, image] of images) objects.set(ref, PDFRawStream.of((image as PDFStream).dict, new Uint8Array()));
  return images;
}

/** The objects of a document that has only these pages, with all that they lead to. `more` come along with theirs. */
export async function onlyPages(
  { context, catalog }: PDFDocument,
  pages: ReadonlyMap<PDFRef, PDFDict>,
  pause: Pause,
  more: ReadonlyMap<PDFRef, PDFObject> = new Map(),
) {
  const [root, tree] = [1, 2].map(step => PDFRef.of(context.largestObjectNumber + step)) as [PDFRef, PDFRef];
  const form = dictAt(catalog, 'AcroForm')?.clone();
  deleteEntries(form, 'CO', 'Fields', 'XFA');
  const start = context.obj({ Type: 'Catalog', Pages: tree }) as PDFDict;
  setEntries(start, { OCProperties: entryAt(catalog, 'OCProperties'), AcroForm: form });
  for (const page of pages.values()) setEntries(page, { Type: 'Page', Parent: tree });
  const objects = new Map<PDFRef, PDFObject>([
    [root, start],
    [tree, context.obj({ Type: 'Pages', Kids: [...pages.keys()], Count: pages.size })],
    ...pages,
    ...more,
  ]);
  await addReached(context, objects, pause);
  return { root, objects };
}

const holdsNoText = ({ dict }: PDFStream) =>
  nameAt(dict, 'Subtype') === 'Image' || nameAt(dict, 'Type') === 'EmbeddedFile';

/** All that the objects lead to joins them, but for other pages. */
async function addReached(context: PDFContext, objects: Map<PDFRef, PDFObject>, pause: Pause) {
  const wanted = new Set<PDFRef>();
  const follow = (object: PDFObject) => forEachDirect(object, value => value instanceof PDFRef && wanted.add(value));
  for (const object of objects.values()) follow(object);
  // The loop also goes through what is added meanwhile.
  for (const ref of wanted) {
    const wait = pause();
    if (wait) await wait;
    const object = objects.has(ref) ? undefined : seenOf(context.lookup(ref));
    if (!object) continue;
    objects.set(ref, object);
    follow(object);
  }
}

/** An object without what leads away from what is seen of it. Nothing for other pages. */
export function seenOf(object: PDFObject | undefined) {
  if (object instanceof PDFPageLeaf || object instanceof PDFPageTree || object instanceof PDFCatalog) return undefined;
  if (object instanceof PDFStream) {
    const dict = object.dict.clone();
    deleteEntries(dict, ...UNSEEN);
    return PDFRawStream.of(dict, object.getContents());
  }
  const dict = asDict(object)?.clone();
  const isListOfNames = !entryAt(dict, 'Type') && !entryAt(dict, 'Subtype');
  deleteEntries(dict, ...UNSEEN.filter(key => !(isListOfNames && SHORT_KEYS.includes(key))));
  return dict ?? object;
}

/** The rest of the whole file, from the document that was opened from `file`, then changed and flushed. */
export async function restOfPage(doc: PDFDocument, begun: Begun): Promise<Uint8Array<ArrayBuffer>> {
  const { context } = doc;
  const objects = new Map<PDFRef, PDFObject>();
  for (const ref of reachableRefs(doc)) {
    const object = context.lookup(ref);
    if (object) objects.set(ref, object);
  }
  const rest = await writeObjects(objects, begun);
  return joinBytes([...rest.parts, endOfFile(rest.begun, context.trailerInfo.Root as PDFRef)]);
}

import { filesOpenedOn } from '../attachments/keepOpenedFiles';
import { storedAttachments } from '../attachments/readAttachments';
import { KEPT_OF_CUT } from '../cleaning/carryCatalogue';
import { pruneResources } from '../content/resources';
import type { PageBytes } from '../pages/splitting/pageBytes';
import { forEachDirect } from '../pdf/cleanup';
import { serialise } from '../pdf/file/serialise';
import { deleteEntries, entryAt, holderOf, nameText, setEntry } from '../pdf/objects';
import {
  type PDFDocument,
  PDFHexString,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
  PDFStream,
  PDFString,
} from '../pdf/pdflib';
import { pagesByObject } from '../pdf/share';
import { deflate } from '../pdf/streams/deflate';
import { latin1Bytes } from '../pdf/strings';
import { createShares } from './createShares';

/** What a file adds to an object: its number, its place in the tables, and the mention in a list that leads to it. */
const OBJECT_BYTES = 64;
/** An encrypted string has a beginning of its own, and is filled up to whole blocks. */
const SEALED_STRING_BYTES = 40;
/** What a page inherits, its number and its entries in the lists that are made anew. */
const PAGE_BYTES = 200;
/** The tables, the information and the metadata that each file gets. */
const FILE_BYTES = 6000;

/**
 * How much each page brings into a file, by one walk over the objects that `buildParts` copies. It changes the document,
 * which must be opened for this alone.
 */
export async function measurePages(doc: PDFDocument, isProtected = false): Promise<PageBytes> {
  const pages = doc.getPages();
  for (const { node } of pages) {
    setEntry(node, 'Resources', entryAt(holderOf(node, 'Resources'), 'Resources'));
    deleteEntries(node, 'PieceInfo', 'DPart');
  }
  pruneResources(pages);
  const packs = !isProtected && doc.context.header.getVersionString() >= '1.5';
  const walk = createWalk(doc, isProtected, packs ? await packing(doc) : 1);

  const common = walk([]);
  const base = FILE_BYTES + common.catalog + sum(common.objects.values());
  const own: number[] = [];
  const found = new Map<PDFRef, { size: number; pages: number[] }>();
  for (const index of pages.keys()) {
    const { catalog, objects } = walk([index]);
    own.push(PAGE_BYTES + Math.max(0, catalog - common.catalog));
    for (const [ref, size] of objects) {
      const more = size - (common.objects.get(ref) ?? 0);
      if (more <= 0) continue;
      const known = found.get(ref);
      known?.pages.push(index);
      if (known) known.size = Math.max(known.size, more);
      else found.set(ref, { size: more, pages: [index] });
    }
  }

  const shared: number[][] = pages.map(() => []);
  const sizes: number[] = [];
  for (const { size, pages } of found.values()) {
    const [only = 0] = pages;
    if (pages.length === 1) own[only] = (own[only] ?? 0) + size;
    else {
      for (const index of pages) shared[index]?.push(sizes.length);
      sizes.push(size);
    }
  }
  return { base, own, shared, sizes };
}

/** Objects that are packed together for the sample. */
const SAMPLE_OBJECTS = 200;
const MOST_SAMPLES = 40;
/** Objects of a part may be packed less well than those of the sample. */
const CAUTION = 1.5;

/** How much is left of objects that are no streams once they are packed, from some of them throughout the file. */
async function packing({ context }: PDFDocument): Promise<number> {
  const objects = context
    .enumerateIndirectObjects()
    .flatMap(([, object]) => (object instanceof PDFStream ? [] : object));
  const step = Math.max(SAMPLE_OBJECTS, Math.ceil(objects.length / MOST_SAMPLES));
  let [before, after] = [1, 1];
  for (let first = 0; first < objects.length; first += step) {
    const sample = objects.slice(first, first + SAMPLE_OBJECTS);
    const texts = sample.map(object => serialise(object, ({ objectNumber }) => `${objectNumber} 0 R`));
    const data = latin1Bytes(texts.join('\n'));
    before += data.length;
    after += (await deflate(data)).length;
  }
  return Math.min(1, (CAUTION * after) / before);
}

const sum = (sizes: Iterable<number>) => [...sizes].reduce((all, size) => all + size, 0);

interface Measured {
  size: number;
  leadsTo: readonly PDFRef[];
}

/** Gives the size of what a file of some pages has: its catalogue, and each object that this or the pages lead to. */
function createWalk(doc: PDFDocument, isProtected: boolean, packing: number) {
  const { context } = doc;
  const shares = createShares(doc);
  const owners = pagesByObject(doc);
  const attachments = storedAttachments(doc);
  const known = new Map<PDFObject, Measured>();

  function measure(object: PDFObject): Measured {
    const leadsTo: PDFRef[] = [];
    let strings = 0;
    const look = (value: PDFObject) => {
      if (value instanceof PDFRef) leadsTo.push(value);
      else if (value instanceof PDFString || value instanceof PDFHexString) strings++;
    };
    look(object);
    forEachDirect(object, look);
    const [text, data] = object instanceof PDFStream ? [object.dict, object.getContentsSize()] : [object, 0];
    const { length } = serialise(text, ({ objectNumber }) => `${objectNumber} 0 R`);
    // The dictionary of a stream stands beside its data.
    const written = object instanceof PDFStream ? OBJECT_BYTES + length : packing * (OBJECT_BYTES + length);
    return { size: written + data + (isProtected ? strings * SEALED_STRING_BYTES : 0), leadsTo };
  }
  function measureOnce(object: PDFObject) {
    const measured = known.get(object) ?? measure(object);
    known.set(object, measured);
    return measured;
  }

  return (indexes: readonly number[]) => {
    const share = shares(indexes, indexes);
    const pages = share?.pages ?? new Set(doc.getPages());
    const catalog = (share?.catalog ?? doc.catalog).clone();
    for (const key of catalog.keys()) if (!KEPT_OF_CUT.includes(nameText(key))) catalog.delete(key);
    deleteEntries(catalog, 'AF');
    deleteEntries(share?.ownAt(catalog, 'Names'), 'EmbeddedFiles');

    const start = measure(catalog);
    const opened = attachments.length ? filesOpenedOn([...pages], attachments).opened : [];
    const files = opened.flatMap(({ value }) => (value instanceof PDFRef ? value : []));
    const reached = new Set([...start.leadsTo, ...Array.from(pages, page => page.ref), ...files]);
    const objects = new Map<PDFRef, number>();
    // The loop also goes through what is added meanwhile.
    for (const ref of reached) {
      if (share?.isOthers(ref) || owners.get(ref)?.every(page => !pages.has(page))) continue;
      const replaced = share?.objects.get(ref);
      const object = replaced ?? context.lookup(ref);
      if (!object || object instanceof PDFPageTree || (object instanceof PDFPageLeaf && !owners.has(ref))) continue;
      const { size, leadsTo } = replaced ? measure(replaced) : measureOnce(object);
      objects.set(ref, size);
      for (const next of leadsTo) reached.add(next);
    }
    return { catalog: start.size, objects };
  };
}

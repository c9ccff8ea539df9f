import { type CrossReferences, isSamePlace, type ObjectPlace } from '../../pdf/file/crossReferences';
import type { FileObjects } from '../../pdf/file/fileObjects';
import { asDict, asList, entryAt } from '../../pdf/objects';
import { readObjects } from '../../pdf/openPdf';
import { type PDFCatalog, type PDFContext, type PDFDict, type PDFObject, PDFRef } from '../../pdf/pdflib';

/** A file as it was at some time: so many of its first bytes. */
export interface Revision {
  /** From its header on, as all offsets count. */
  bytes: Uint8Array;
  context: PDFContext;
  objects: FileObjects;
  /** How the file is encrypted, and what describes it. */
  trailer: PDFDict;
  root: PDFRef;
  catalog: PDFCatalog;
  isDamaged: boolean;
  /** Where its objects stand. */
  tables: CrossReferences;
  /** Where the table is that readers start with. */
  start: number;
  at(object: PDFObject | undefined): PDFObject | undefined;
}

const signedRevisions = new WeakMap<Uint8Array, Map<number, Promise<Revision>>>();

/** The first bytes of a file that doesn't change any more. Of each further signature only its own update is read. */
export function signedRevision(file: Uint8Array, length: number, password?: string): Promise<Revision> {
  const known = signedRevisions.get(file) ?? new Map<number, Promise<Revision>>();
  signedRevisions.set(file, known);
  const nearest = Math.max(...[...known.keys()].filter(other => other < length));
  const earlier = Promise.resolve(known.get(nearest)).catch(() => undefined);
  const revision =
    known.get(length) ?? earlier.then(before => openRevision(file.subarray(0, length), password, before));
  known.set(length, revision);
  // The password may have been wrong.
  revision.catch(() => known.delete(length));
  return revision;
}

/** Throws when it has no catalogue. */
export async function openRevision(file: Uint8Array, password?: string, earlier?: Revision): Promise<Revision> {
  const { bytes, context, objects, tables, isDamaged, last } = await readObjects(file, password, {
    earlier: earlier?.tables,
  });
  const { Info, ID, Root: root } = context.trailerInfo;
  const Encrypt = entryAt(tables.trailers[0], 'Encrypt');
  const catalog = asDict(context.lookup(root)) as PDFCatalog | undefined;
  if (!(root instanceof PDFRef) || !catalog) throw new Error('a revision without a catalogue');
  return {
    bytes,
    context,
    objects,
    // The first part of the identifier is a part of the key.
    trailer: context.obj({ Info, Encrypt, ID: Encrypt && asList(context.lookup(ID))?.[0] }),
    root,
    catalog,
    // A damaged file may open in some readers, and not in others.
    isDamaged: isDamaged || root !== entryAt(tables.trailers[0], 'Root'),
    tables,
    start: last ? last.header + last.offset : 0,
    at: object => context.lookup(object),
  };
}

/** Objects that do not stand where they stood. What a later revision has not touched is the same to the byte. */
export function touchedRefs({ objects: before }: Revision, { objects: after }: Revision): Set<PDFRef> {
  const touched = new Set<PDFRef>();
  const placeOf = (number: number, place: ObjectPlace | undefined, objects: FileObjects) =>
    place && typeof place !== 'number' ? objects.places.get(place.inStream) : number;
  function look(number: number, was: ObjectPlace | undefined, is: ObjectPlace | undefined) {
    // In a stream that another one has replaced, nothing is where it was.
    if (isSamePlace(was, is) && placeOf(number, was, before) === placeOf(number, is, after)) return;
    for (const ref of [before.refOf(number), after.refOf(number)]) if (ref) touched.add(ref);
  }
  for (const [number, place] of after.places) look(number, before.places.get(number), place);
  for (const [number, place] of before.places) if (!after.places.has(number)) look(number, place, undefined);
  return touched;
}

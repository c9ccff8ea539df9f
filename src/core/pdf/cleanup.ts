// Walks over the objects of a document. References are followed in loops: chains of them are too long for recursion.
import { lentAt } from './lentObjects';
import { dictOf, storedEntries } from './objects';
import { PDFArray, type PDFContext, PDFDict, type PDFDocument, type PDFObject, PDFRef } from './pdflib';

type Container = PDFDict | PDFArray;

const containerOf = (object: PDFObject | undefined) => (object instanceof PDFArray ? object : dictOf(object));
const valuesOf = (container: Container) => (container instanceof PDFDict ? container.values() : container.asArray());

/** Visits every value inside an object. References are visited, but not followed. */
export function forEachDirect(object: PDFObject | undefined, visit: (value: PDFObject, container: Container) => void) {
  const walked = new Set<Container>();
  (function walk(container) {
    if (!container || walked.has(container)) return;
    walked.add(container);
    for (const value of valuesOf(container)) {
      visit(value, container);
      walk(containerOf(value));
    }
  })(containerOf(object));
}

/** Each dictionary that these objects are or hold directly, once, those of streams included. */
export function dictsIn(objects: readonly PDFObject[]): PDFDict[] {
  const dicts = new Set<PDFDict>();
  // Long documents have millions of values: only what can be found twice is remembered.
  function look(object: PDFObject | undefined) {
    if (object instanceof PDFArray) for (let index = 0; index < object.size(); index++) look(object.get(index));
    const dict = dictOf(object);
    if (!dict || dicts.has(dict)) return;
    dicts.add(dict);
    for (const value of storedEntries(dict).values()) look(value);
  }
  for (const object of objects) look(object);
  return [...dicts];
}

/** Even those that nothing leads to. */
export const allDicts = (doc: PDFDocument) =>
  dictsIn(doc.context.enumerateIndirectObjects().map(([, object]) => object));

/** All references that the objects lead to, the nearest first; the objects that `stopsAt` names are not entered. */
export function refsFrom(
  context: PDFContext,
  starts: Iterable<PDFObject | undefined>,
  stopsAt?: (object: PDFObject) => boolean,
): Set<PDFRef> {
  const reached = new Set<PDFRef>();
  function take(value: PDFObject | undefined) {
    if (value instanceof PDFRef) reached.add(value);
    else if (value instanceof PDFArray) for (let index = 0; index < value.size(); index++) take(value.get(index));
    else {
      const dict = dictOf(value);
      if (dict) for (const inner of storedEntries(dict).values()) take(inner);
    }
  }
  for (const start of starts) take(start);
  // A set's loop also goes through what is added meanwhile.
  for (const ref of reached) {
    const lent = stopsAt ? undefined : lentAt(context, ref);
    if (lent) {
      for (const next of lent.refs) reached.add(next);
      continue;
    }
    const object = context.lookup(ref);
    if (object && !stopsAt?.(object)) take(object);
  }
  return reached;
}

export function reachableRefs({ context }: PDFDocument): Set<PDFRef> {
  const { Root, Info, Encrypt, ID } = context.trailerInfo;
  return refsFrom(context, [Root, Info, Encrypt, ID]);
}

/** Deletes the objects that nothing leads to any more, and says how many. `savePdf` never writes them anyway. */
export function collectGarbage(doc: PDFDocument): number {
  const reached = reachableRefs(doc);
  const garbage = doc.context.enumerateIndirectObjects().filter(([ref]) => !reached.has(ref));
  for (const [ref] of garbage) doc.context.delete(ref);
  return garbage.length;
}

/** Each reference is replaced once: with a → b and b → c, a becomes b. The replaced objects stay. */
export function replaceRefs({ context }: PDFDocument, replacements: ReadonlyMap<PDFRef, PDFRef>) {
  if (replacements.size === 0) return;
  const containers = new Set<Container>();
  // Long documents have millions of values.
  function look(object: PDFObject) {
    const container = containerOf(object);
    if (!container) return;
    for (const value of valuesOf(container)) {
      if (!(value instanceof PDFRef)) look(value);
      else if (replacements.has(value)) containers.add(container);
    }
  }
  for (const [, object] of context.enumerateIndirectObjects()) look(object);
  const replaced = (value: PDFObject) => (value instanceof PDFRef && replacements.get(value)) || value;
  for (const container of containers) {
    if (container instanceof PDFDict)
      for (const [key, value] of container.entries()) container.set(key, replaced(value));
    else for (const [index, value] of container.asArray().entries()) container.set(index, replaced(value));
  }
  for (const key of ['Root', 'Info', 'Encrypt'] as const) {
    const value = context.trailerInfo[key];
    if (value) context.trailerInfo[key] = replaced(value);
  }
}

// Destinations as objects (ISO 32000-1, 12.3.2): an array of a page and a view, or a name that stands for one.

import type { View } from '../document/linkTarget';
import {
  asDict,
  asList,
  asName,
  asNumber,
  asRef,
  asText,
  deleteEntries,
  dictAt,
  ensureDict,
  type Literal,
  nameAt,
  objectAt,
  setEntry,
} from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import { PDFArray, type PDFDict, type PDFDocument, PDFName, type PDFObject, type PDFRef } from '../pdf/pdflib';
import { atOnce, type Steps } from '../pdf/steps';
import { decodeNameText, hexText, textString } from '../pdf/textString';
import { keyBytes, namePairSteps, type TreePair, writeNameTree } from '../pdf/trees';
import { compareNames, isPlainName, type NamedDest } from './namedDestinations';

const MAX_INDIRECTIONS = 4;

/** A named destination as it is stored. Its key is a string of the name tree, or a name of the older /Dests. */
export interface StoredDestination {
  name: string;
  key: PDFObject;
  value: PDFObject;
}

/** The name by which a destination is given, if it is given by one. */
export function destName(dest: PDFObject | undefined): string | undefined {
  const name = asName(dest);
  return name === undefined ? asText(dest) : decodeNameText(name);
}

/** The destination of a link or a bookmark: its own, or that of its action. */
export function destOf(dict: PDFDict): PDFObject | undefined {
  const action = dictAt(dict, 'A');
  return objectAt(dict, 'Dest') ?? (nameAt(action, 'S') === 'GoTo' ? objectAt(action, 'D') : undefined);
}

/** The named destinations of a catalogue, read once: a manual has tens of thousands, and as many links. */
export class NamedDestinations {
  /** All named destinations, those of the tree first. */
  readonly all: StoredDestination[] = [];
  /** By the bytes of a string, by a name, and by the text of either: links don't always spell them as they are stored. */
  private readonly byBytes = new Map<string | PDFObject, StoredDestination>();
  private readonly byName = new Map<string, StoredDestination>();

  /** `isRead` is false for who goes through `read` himself. */
  constructor(
    private readonly catalog: PDFDict,
    isRead = true,
  ) {
    if (isRead) atOnce(this.read());
  }

  *read(): Steps<void> {
    const pairs = yield* namePairSteps(dictAt(dictAt(this.catalog, 'Names'), 'Dests'));
    const older: TreePair[] = dictAt(this.catalog, 'Dests')?.entries() ?? [];
    for (const [key, value] of [...pairs, ...older]) {
      yield;
      const name = destName(key);
      if (!key || name === undefined) continue;
      const stored = { name, key, value };
      this.all.push(stored);
      const spelt = spelling(key);
      if (!this.byBytes.has(spelt)) this.byBytes.set(spelt, stored);
      if (!this.byName.has(name)) this.byName.set(name, stored);
    }
  }

  named(name: string): StoredDestination | undefined {
    return this.byName.get(name);
  }

  /** The array that a destination of any form stands for. */
  explicit(dest: PDFObject | undefined): PDFArray | undefined {
    let object = dest;
    for (let step = 0; object && step <= MAX_INDIRECTIONS; step++) {
      object = this.catalog.context.lookup(object);
      if (!object || object instanceof PDFArray) return object;
      const dict = asDict(object);
      const stored = dict ? undefined : (this.byBytes.get(spelling(object)) ?? this.named(destName(object) ?? ''));
      object = dict ? objectAt(dict, 'D') : stored?.value;
    }
    return undefined;
  }
}

const spelling = (key: PDFObject) => (key instanceof PDFName ? key : keyBytes(key));

export interface ResolvedDest {
  pageIndex: number;
  view: View;
}

/** Finds the pages that the destinations of a file lead to. Make one for a file, not one for a link. */
export class DestResolver {
  private readonly indexes: Map<PDFRef | undefined, number>;
  private names: NamedDestinations | undefined;

  constructor(readonly doc: PDFDocument) {
    const places = doc.getPages().map((page, index) => [page.ref, index] as const);
    // Of a page that is listed twice, the first place.
    this.indexes = new Map(places.reverse());
  }

  get named(): NamedDestinations {
    this.names ??= new NamedDestinations(this.doc.catalog);
    return this.names;
  }

  /** Ahead of the first question, for who can't wait that long at once. */
  *readNames(): Steps<void> {
    if (this.names) return;
    const names = new NamedDestinations(this.doc.catalog, false);
    yield* names.read();
    this.names = names;
  }

  resolve(dest: PDFObject | undefined): ResolvedDest | null {
    const array = this.arrayOf(dest);
    const pageIndex = this.pageIndexOf(array);
    if (pageIndex === undefined) return null;
    const view = (asList(array) ?? []).slice(1).map(item => asName(item) ?? asNumber(item) ?? null);
    return { pageIndex, view };
  }

  /** Who needs the page alone has it sooner. */
  pageIndexOf(dest: PDFObject | undefined): number | undefined {
    const array = this.arrayOf(dest);
    // Some writers give the index of the page, as for another file.
    const pageIndex = array && (this.indexes.get(asRef(array.get(0))) ?? asNumber(array.lookup(0)));
    return pageIndex !== undefined && this.doc.getPages()[pageIndex] ? pageIndex : undefined;
  }

  private arrayOf = (dest: PDFObject | undefined) =>
    dest instanceof PDFArray ? dest : dest && this.named.explicit(dest);
}

const resolvers = new WeakMap<PDFDocument, DestResolver>();

/** The one of a file that is only read: its bookmarks, links and destinations share it. */
export function resolverOf(doc: PDFDocument): DestResolver {
  const resolver = resolvers.get(doc) ?? new DestResolver(doc);
  resolvers.set(doc, resolver);
  return resolver;
}

/** The named destinations that lead to a page, in the order of their names. */
export const readNamedDests = (doc: PDFDocument) => atOnce(namedDestSteps(doc));

export function* namedDestSteps(doc: PDFDocument): Steps<NamedDest[]> {
  const resolver = resolverOf(doc);
  yield* resolver.readNames();
  const found = new Map<string, NamedDest>();
  for (const { name, value } of resolver.named.all) {
    yield;
    const dest = name && !found.has(name) && resolver.resolve(value);
    if (dest) found.set(name, { name, ...dest });
  }
  return [...found.values()].sort((a, b) => compareNames(a.name, b.name));
}

/** The key of a name that was typed here. Links must spell it as the tree does, byte for byte. */
export const encodeName = (name: string) => (isPlainName(name) ? textString(name) : hexText(name));

/** Without a view, the reader keeps its position and zoom. */
export const destArray = (page: PDFRef, view: View = []): Literal[] => [
  page,
  ...(view.length ? view : ['XYZ', null, null, null]),
];

/** The left and upper edge of what is seen of a page. */
export function topOf(doc: PDFDocument, page: PDFRef): readonly [left: number, top: number] | undefined {
  const node = asDict(doc.context.lookup(page));
  const box = node && visibleBox({ node });
  return box && [box[0], box[3]];
}

/** In place of those that the document has. */
export function writeNamedDests({ catalog, context }: PDFDocument, list: readonly StoredDestination[]) {
  const older = context.obj({});
  const pairs: TreePair[] = [];
  for (const { key, value } of list) {
    if (key instanceof PDFName) older.set(key, value);
    else pairs.push([key, value]);
  }
  setEntry(catalog, 'Dests', older.keys().length ? context.register(older) : undefined);
  if (pairs.length) writeNameTree(ensureDict(catalog, 'Names'), 'Dests', pairs);
  else deleteEntries(dictAt(catalog, 'Names'), 'Dests');
}

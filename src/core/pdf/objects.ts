// Entries of dictionaries, as files have them: one of the wrong kind counts as missing, where the library would throw.
import {
  PDFArray,
  PDFBool,
  PDFDict,
  type PDFDocument,
  PDFHexString,
  PDFName,
  PDFNull,
  PDFNumber,
  type PDFObject,
  PDFRef,
  PDFStream,
  PDFString,
} from './pdflib';
import { fromHex, latin1Bytes } from './strings';
import { decodeTextString } from './textString';

type Holder = PDFDict | undefined;

const names = new Map<string, PDFName>();

/** The name of these bytes, one character for each. `PDFName.of` would take a "#" among them for an escape. */
export function pdfName(text: string): PDFName {
  let name = names.get(text);
  if (!name) {
    name = PDFName.of(text.replaceAll('#', '#23'));
    names.set(text, name);
  }
  return name;
}

/** Without its slash, one character for each byte. */
export function nameText(name: PDFName): string {
  const written = name.asString().slice(1);
  return written.includes('#') ? name.decodeText() : written;
}

/** How the rendering engine names an annotation or a layer: "12R", or "12R3" in generation 3. */
export const objectId = (ref: PDFRef) => `${ref.objectNumber}R${ref.generationNumber || ''}`;

/** The object that goes by this id. */
export function refOfId(id: string): PDFRef | undefined {
  const [, number, generation] = /^(\d+)R(\d*)$/.exec(id) ?? [];
  return number ? PDFRef.of(Number(number), Number(generation)) : undefined;
}

export const asDict = (object?: PDFObject) => (object instanceof PDFDict ? object : undefined);
export const asStream = (object?: PDFObject) => (object instanceof PDFStream ? object : undefined);
export const asRef = (object?: PDFObject) => (object instanceof PDFRef ? object : undefined);
export const asNumber = (object?: PDFObject) => (object instanceof PDFNumber ? object.asNumber() : undefined);
export const asFlag = (object?: PDFObject) => (object instanceof PDFBool ? object.asBoolean() : undefined);
export const asName = (object?: PDFObject) => (object instanceof PDFName ? nameText(object) : undefined);
/** A dictionary, or that of a stream. */
export const dictOf = (object?: PDFObject) => (object instanceof PDFStream ? object.dict : asDict(object));
/** The elements of an array, with references followed. */
export const asList = (object?: PDFObject) =>
  object instanceof PDFArray ? object.asArray().map((_, index) => object.lookup(index)) : undefined;

export function asBytes(object?: PDFObject): Uint8Array | undefined {
  // The library takes seconds for the pictures in private data.
  if (object instanceof PDFHexString) return fromHex(object.asString());
  if (!(object instanceof PDFString)) return undefined;
  const written = object.asString();
  // For them, the library makes an array of numbers.
  return isPlain(written) ? latin1Bytes(written) : object.asBytes();
}

/** Most strings have nothing to unescape or to decode. */
const isPlain = (written: string) => /^[ -[\]-~]*$/.test(written);
export const plainString = (object?: PDFObject) =>
  object instanceof PDFString && isPlain(object.asString()) ? object.asString() : undefined;

/** A text string of any length: the library's `decodeText` overflows the stack. */
export function asText(object?: PDFObject): string | undefined {
  const plain = plainString(object);
  if (plain !== undefined) return plain;
  const bytes = asBytes(object);
  return bytes && decodeTextString(bytes);
}

/** As it is stored: a reference is not followed. */
export const entryAt = (dict: Holder, key: string) => dict?.get(pdfName(key));
/** With a reference followed. Most dictionaries lack most keys: the library's `lookup` takes ten times as long for that. */
export function objectAt(dict: Holder, key: string): PDFObject | undefined {
  const entry = dict?.get(pdfName(key));
  if (!(entry instanceof PDFRef)) return entry;
  const object = dict?.context.lookup(entry);
  return object === PDFNull ? undefined : object;
}
export const dictAt = (dict: Holder, key: string) => asDict(objectAt(dict, key));
export const streamAt = (dict: Holder, key: string) => asStream(objectAt(dict, key));
export const numberAt = (dict: Holder, key: string) => asNumber(objectAt(dict, key));
export const flagAt = (dict: Holder, key: string) => asFlag(objectAt(dict, key));
export const nameAt = (dict: Holder, key: string) => asName(objectAt(dict, key));
export const bytesAt = (dict: Holder, key: string) => asBytes(objectAt(dict, key));
export const textAt = (dict: Holder, key: string) => asText(objectAt(dict, key));
export const listAt = (dict: Holder, key: string) => asList(objectAt(dict, key));
export const numbersAt = (dict: Holder, key: string) => listAt(dict, key)?.map(asNumber);

/** The document information. */
export const infoOf = ({ context }: PDFDocument) => asDict(context.lookup(context.trailerInfo.Info));

/** All entries as they are stored, to be walked over. The library's own lists of them are made anew for each call. */
export const storedEntries = (dict: PDFDict) => (dict as unknown as { dict: ReadonlyMap<PDFName, PDFObject> }).dict;

/** An entry that may hold one object or an array of them. */
export function oneOrManyAt(dict: Holder, key: string): (PDFObject | undefined)[] {
  const object = objectAt(dict, key);
  return asList(object) ?? (object ? [object] : []);
}

/** The items of a list as they are stored: for lists that are written again, or whose references matter. */
export function itemsAt(dict: Holder, key: string): PDFObject[] {
  const object = objectAt(dict, key);
  if (object instanceof PDFArray) return object.asArray();
  return object ? [entryAt(dict, key) as PDFObject] : [];
}

/** The dictionaries among them. */
export const dictsAt = (dict: Holder, key: string) => oneOrManyAt(dict, key).filter(item => item instanceof PDFDict);

/** The keys of a dictionary with their values, references followed. */
export const entriesOf = (dict: Holder) =>
  dict?.keys().map((key): [string, PDFObject | undefined] => [nameText(key), dict.lookup(key)]) ?? [];

/** A dictionary and those above it by /Parent. In damaged files they may form a ring. */
export function ancestry(dict: PDFDict): PDFDict[] {
  const line = new Set<PDFDict>();
  for (let node: Holder = dict; node && !line.has(node); node = dictAt(node, 'Parent')) line.add(node);
  return [...line];
}

/** The page or field that has the entry, or the nearest node above it that does. */
export function holderOf(dict: PDFDict, key: string): Holder {
  // Forms ask this a hundred thousand times, and mostly find it near.
  let node: Holder = dict;
  for (let steps = 0; node && steps < 10; steps++) {
    if (objectAt(node, key)) return node;
    node = dictAt(node, 'Parent');
  }
  return node && ancestry(node).find(node => objectAt(node, key));
}
export const inheritedAt = (dict: PDFDict, key: string) => objectAt(holderOf(dict, key), key);

/** What the library makes an object of: a text is a name, a record a dictionary without its undefined members. */
export type Literal = PDFObject | string | number | boolean | null | undefined | readonly Literal[] | LiteralDict;
export interface LiteralDict {
  readonly [key: string]: Literal;
}

/** Undefined removes the entry. */
export function setEntry(dict: PDFDict, key: string, value: Literal) {
  if (value === undefined) dict.delete(pdfName(key));
  else dict.set(pdfName(key), typeof value === 'string' ? pdfName(value) : dict.context.obj(value as LiteralDict));
}

export function setEntries(dict: PDFDict, entries: LiteralDict) {
  for (const [key, value] of Object.entries(entries)) setEntry(dict, key, value);
}

/** An empty list removes the entry. */
export const setList = (dict: PDFDict, key: string, items: readonly Literal[]) =>
  setEntry(dict, key, items.length ? items : undefined);

export function deleteEntries(dict: Holder, ...keys: readonly string[]) {
  for (const key of keys) dict?.delete(pdfName(key));
}

/** The dictionary under the key, made when there is none. */
export function ensureDict(dict: PDFDict, key: string): PDFDict {
  if (!dictAt(dict, key)) setEntry(dict, key, {});
  return dictAt(dict, key) as PDFDict;
}

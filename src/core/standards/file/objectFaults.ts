import { forEachDirect, reachableRefs } from '../../pdf/cleanup';
import { asBytes, asList, asName, dictOf, entryAt, nameAt, nameText, oneOrManyAt, pdfName } from '../../pdf/objects';
import {
  PDFArray,
  PDFDict,
  PDFHexString,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFRef,
  PDFStream,
  PDFString,
} from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { Inspection } from '../inspection/inspection';

export interface ObjectFault {
  kind: 'integer' | 'real' | 'string' | 'name' | 'list' | 'inks' | 'encoding' | 'filter' | 'elsewhere';
  /** The longest that was found, or the largest number. */
  size: number;
  /** The object in the file that has it. */
  ref: PDFRef;
  name?: string;
}

/** Of the strictest standard: rules compare the sizes with their own. */
const SMALLEST = { string: 32767, list: 4095, inks: 8 };
const MAX_NAME = 127;
const [MIN_INTEGER, MAX_INTEGER] = [-(2 ** 31), 2 ** 31 - 1];
const MAX_REAL = 32767;
const FORBIDDEN_FILTERS = ['LZWDecode', 'LZW', 'Crypt'];
const CONTENTS = pdfName('Contents');
const SPACES = ['Separation', 'DeviceN'];

/** What is too long or too large in the objects of a document, or packed in a way that not all programs know. */
export function objectFaults(seen: Inspection): ObjectFault[] {
  const faults: ObjectFault[] = [];
  const { context } = seen.doc;
  // Of a stored file each object counts, of one that is still to be written those that will be.
  const refs = seen.file ? context.enumerateIndirectObjects().map(([ref]) => ref) : reachableRefs(seen.doc);
  for (const ref of refs) {
    const tell = (kind: ObjectFault['kind'], size = 0, name?: string) =>
      faults.push({ kind, size, ref, ...(name !== undefined && { name }) });
    look(context.lookup(ref), tell);
  }
  return faults;
}

type Tell = (kind: ObjectFault['kind'], size?: number, name?: string) => void;

function look(object: PDFObject | undefined, tell: Tell) {
  if (object instanceof PDFNumber) lookAtNumber(object.asNumber(), tell);
  else if (object instanceof PDFName) lookAtName(object, tell);
  else if (object instanceof PDFString || object instanceof PDFHexString) {
    const written = object.asString().length;
    const length = written > SMALLEST.string ? (asBytes(object)?.length ?? 0) : 0;
    if (length > SMALLEST.string) tell('string', length);
  } else if (object instanceof PDFArray) lookAtList(object, tell);
  else if (object instanceof PDFDict) lookAtDict(object, tell);
  else if (object instanceof PDFStream) {
    lookAtDict(object.dict, tell);
    const filters = oneOrManyAt(object.dict, 'Filter').map(asName);
    if (filters.some(filter => FORBIDDEN_FILTERS.includes(filter ?? ''))) tell('filter');
    if (['F', 'FFilter', 'FDecodeParms'].some(key => entryAt(object.dict, key))) tell('elsewhere');
  }
}

const isTooExact = (number: number) => !Number.isInteger(number) && Math.abs(number) > MAX_REAL;

function lookAtNumber(number: number, tell: Tell) {
  if (isTooExact(number)) tell('real', Math.abs(number));
  else if (number < MIN_INTEGER || number > MAX_INTEGER) tell('integer', Math.abs(number));
}

function lookAtName(name: PDFName, tell: Tell) {
  if (name.asString().length > MAX_NAME && nameText(name).length > MAX_NAME) tell('name', nameText(name).length);
}

function lookAtList(list: PDFArray, tell: Tell) {
  const items = list.asArray();
  if (items.length > SMALLEST.list) tell('list', items.length);
  for (const item of items) if (!(item instanceof PDFRef)) look(item, tell);
  const [space] = items;
  if (!(space instanceof PDFName) || !SPACES.includes(nameText(space))) return;
  const inks = asList(list.lookup(1)) ?? [list.lookup(1)];
  if (inks.length > SMALLEST.inks) tell('inks', inks.length);
  for (const ink of inks) lookAtEncoding(ink, tell);
}

function lookAtDict(dict: PDFDict, tell: Tell) {
  const entries = dict.entries();
  if (entries.length > SMALLEST.list) tell('list', entries.length);
  // A signature is as long as it has to be.
  const isSignature = entryAt(dict, 'ByteRange') !== undefined;
  for (const [key, value] of entries) {
    lookAtName(key, tell);
    if (!(value instanceof PDFRef || (isSignature && key === CONTENTS))) look(value, tell);
  }
  if (nameAt(dict, 'Type') === 'Font') lookAtEncoding(entryAt(dict, 'BaseFont'), tell);
  if (nameAt(dict, 'Type') === 'FontDescriptor') lookAtEncoding(entryAt(dict, 'FontName'), tell);
  if (nameAt(dict, 'Type') === 'StructElem') lookAtEncoding(entryAt(dict, 'S'), tell);
}

/** Names that people may read are written in UTF-8. */
function lookAtEncoding(name: PDFObject | undefined, tell: Tell) {
  const text = asName(name);
  if (text !== undefined && !isUtf8(text)) tell('encoding', 0, text);
}

/** Of a name, one character for each byte. */
export function isUtf8(text: string): boolean {
  if (/^[\0-\x7f]*$/.test(text)) return true;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(latin1Bytes(text)) !== undefined;
  } catch {
    return false;
  }
}

/** Writes numbers without the fractions that make them too exact, and names as all programs read them. */
export function mendObject({ kind, ref, name }: ObjectFault, { doc: { context } }: Inspection): boolean {
  const object = context.lookup(ref);
  const isTag = nameAt(dictOf(object), 'Type') === 'StructElem';
  if (isTag || (kind !== 'real' && kind !== 'encoding')) return false;
  const readable = pdfName(latin1(new TextEncoder().encode(name)));
  const better = (value: PDFObject) => {
    if (value instanceof PDFNumber && isTooExact(value.asNumber())) return PDFNumber.of(Math.round(value.asNumber()));
    return name !== undefined && asName(value) === name ? readable : undefined;
  };
  forEachDirect(object, (value, container) => {
    const by = better(value);
    if (!by) return;
    if (container instanceof PDFArray) container.set(container.indexOf(value) ?? 0, by);
    else for (const [key, entry] of container.entries()) if (entry === value) container.set(key, by);
  });
  return true;
}

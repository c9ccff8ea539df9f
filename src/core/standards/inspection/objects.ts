import { forEachDirect } from '../../pdf/cleanup';
import { asBytes, asDict, asList, asName, entryAt, nameAt, nameText, oneOrManyAt, pdfName } from '../../pdf/objects';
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
import type { Inspection } from './inspection';

export interface ObjectFault {
  kind:
    | 'integer'
    | 'real'
    | 'tiny'
    | 'string'
    | 'name'
    | 'list'
    | 'dictionary'
    | 'inks'
    | 'encoding'
    | 'role'
    | 'oldFilter'
    | 'filter'
    | 'elsewhere';
  /** The longest that was found, or the largest number. */
  size: number;
  /** The object in the file that has it. */
  ref: PDFRef;
  name: string;
  /** What the roles of tags stand for. */
  roles?: PDFDict;
}

/** Of the strictest standard: rules compare the sizes with their own. */
const SMALLEST = { string: 32767, list: 4095, inks: 8 };
const MAX_NAME = 127;
const [MIN_INTEGER, MAX_INTEGER] = [-(2 ** 31), 2 ** 31 - 1];
const MAX_REAL = 32767;
/** Closer to zero, some readers can't tell it from nothing. */
export const MIN_REAL = 1.175e-38;
const OLD_FILTERS = ['LZWDecode', 'LZW'];
/** All others of the format. */
const FILTERS = `ASCIIHexDecode ASCII85Decode FlateDecode RunLengthDecode CCITTFaxDecode JBIG2Decode DCTDecode
  JPXDecode`.split(/\s+/);
const [SEPARATION, INKS, CONTENTS, BYTE_RANGE, ROLE_MAP] = [
  'Separation',
  'DeviceN',
  'Contents',
  'ByteRange',
  'RoleMap',
].map(pdfName);
/** Under them stand names that people may read: of fonts, and of tags. */
const READABLE = new Set(['BaseFont', 'FontName', 'S'].map(pdfName));

/** All dictionaries that the trailer leads to, and what is too long, too large or packed in a way that few know. */
export function objectsOf({ doc: { context } }: Inspection) {
  const refs = new Set<PDFRef>();
  const dicts = new Set<PDFDict>();
  const faults: ObjectFault[] = [];
  let current: PDFRef;
  const tell = (kind: ObjectFault['kind'], size = 0, name = '') => faults.push({ kind, size, ref: current, name });

  // Long documents have millions of values: the most frequent come first.
  function look(object: PDFObject | undefined) {
    if (object instanceof PDFRef) refs.add(object);
    else if (object instanceof PDFNumber) lookAtNumber(object.asNumber());
    else if (object instanceof PDFName) lookAtName(object);
    else if (object instanceof PDFDict) lookAtDict(object);
    else if (object instanceof PDFArray) lookAtList(object);
    else if (object instanceof PDFString || object instanceof PDFHexString) {
      const isLong = object.asString().length > SMALLEST.string;
      const length = isLong ? (asBytes(object)?.length ?? 0) : 0;
      if (length > SMALLEST.string) tell('string', length);
    } else if (object instanceof PDFStream) {
      lookAtDict(object.dict);
      lookAtFilters(object.dict);
      if (['F', 'FFilter', 'FDecodeParms'].some(key => entryAt(object.dict, key))) tell('elsewhere');
    }
  }

  function lookAtFilters(dict: PDFDict) {
    for (const [index, filter] of oneOrManyAt(dict, 'Filter').map(asName).entries()) {
      if (OLD_FILTERS.includes(filter ?? '')) tell('oldFilter');
      else if (filter === 'Crypt') {
        const parameters = asDict(oneOrManyAt(dict, 'DecodeParms')[index]);
        if ((nameAt(parameters, 'Name') ?? 'Identity') !== 'Identity') tell('filter');
      } else if (!FILTERS.includes(filter ?? '')) tell('filter');
    }
  }

  function lookAtNumber(number: number) {
    if (isTooExact(number)) tell('real', Math.abs(number));
    else if (isTiny(number)) tell('tiny', 1);
    else if (number < MIN_INTEGER || number > MAX_INTEGER) tell('integer', Math.abs(number));
  }

  function lookAtName(name: PDFName) {
    if (name.asString().length > MAX_NAME && nameText(name).length > MAX_NAME) tell('name', nameText(name).length);
  }

  function lookAtList(list: PDFArray) {
    const size = list.size();
    if (size > SMALLEST.list) tell('list', size);
    for (let index = 0; index < size; index++) look(list.get(index));
    const family = list.get(0);
    if (family !== SEPARATION && family !== INKS) return;
    const inks = asList(list.lookup(1)) ?? [list.lookup(1)];
    if (inks.length > SMALLEST.inks) tell('inks', inks.length);
    for (const ink of inks) lookAtEncoding(ink);
  }

  function lookAtDict(dict: PDFDict) {
    if (dicts.has(dict)) return;
    dicts.add(dict);
    const [keys, values] = [dict.keys(), dict.values()];
    if (keys.length > SMALLEST.list) tell('dictionary', keys.length);
    for (let index = 0; index < keys.length; index++) {
      const [key, value] = [keys[index] as PDFName, values[index]];
      lookAtName(key);
      // A signature is as long as it has to be.
      if (key !== CONTENTS || !keys.includes(BYTE_RANGE as PDFName)) look(value);
      if (READABLE.has(key)) lookAtEncoding(value);
      else if (key === ROLE_MAP) lookAtRoles(value);
    }
  }

  function lookAtRoles(map: PDFObject | undefined) {
    const roles = asDict(context.lookup(map));
    const name = roles
      ?.entries()
      .flat()
      .map(asName)
      .find(text => text && !isUtf8(text));
    if (roles && name) faults.push({ kind: 'role', size: 0, ref: current, name, roles });
  }

  function lookAtEncoding(name: PDFObject | undefined) {
    const text = asName(name);
    if (text !== undefined && !isUtf8(text)) tell('encoding', 0, text);
  }

  const { Root, Info, Encrypt, ID } = context.trailerInfo;
  for (const start of [Root, Info, Encrypt, ID]) look(start);
  // A set's loop also goes through what is added meanwhile.
  for (const ref of refs) {
    current = ref;
    look(context.lookup(ref));
  }
  return { dicts: [...dicts], faults };
}

const isTooExact = (number: number) => !Number.isInteger(number) && Math.abs(number) > MAX_REAL;
const isTiny = (number: number) => number !== 0 && number < MIN_REAL && number > -MIN_REAL;

/** Of a name, one character for each byte. */
function isUtf8(text: string): boolean {
  if (/^[\0-\x7f]*$/.test(text)) return true;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(latin1Bytes(text)) !== undefined;
  } catch {
    return false;
  }
}

const readable = (name: string) => pdfName(isUtf8(name) ? name : latin1(new TextEncoder().encode(name)));

/** Writes numbers without the fractions that make them too exact, and names as all programs read them. */
export function mendObject({ kind, ref, name, roles }: ObjectFault, { doc: { context } }: Inspection): boolean {
  const object = context.lookup(ref);
  if (roles) return renameRoles(roles);
  if (!['real', 'tiny', 'encoding'].includes(kind)) return false;
  const better = (value: PDFObject) => {
    const number = value instanceof PDFNumber ? value.asNumber() : 0;
    if (isTooExact(number) || isTiny(number)) return PDFNumber.of(Math.round(number));
    return name && asName(value) === name ? readable(name) : undefined;
  };
  forEachDirect(object, (value, container) => {
    const by = better(value);
    if (!by) return;
    if (container instanceof PDFArray) container.set(container.indexOf(value) ?? 0, by);
    else for (const [key, entry] of container.entries()) if (entry === value) container.set(key, by);
  });
  return true;
}

/** As the tags are that have these roles. */
function renameRoles(roles: PDFDict): boolean {
  for (const [role, type] of roles.entries()) {
    roles.delete(role);
    roles.set(readable(nameText(role)), readable(asName(type) ?? ''));
  }
  return true;
}

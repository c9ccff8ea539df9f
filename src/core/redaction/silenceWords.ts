import { parseJson } from '../../shared/json';
import { unescapeXml, xmlDecoder } from '../../shared/xml';
import { destName, NamedDestinations } from '../links/destinations';
import { removeDestinations } from '../links/removeDestinations';
import { wordsOfXmp } from '../metadata/wordsOfXmp';
import { annotations } from '../pdf/annotations';
import { allDicts, forEachDirect } from '../pdf/cleanup';
import {
  asName,
  asStream,
  asText,
  deleteEntries,
  dictAt,
  entryAt,
  itemsAt,
  nameAt,
  objectAt,
  setEntry,
  streamAt,
} from '../pdf/objects';
import { PDFArray, PDFDict, type PDFDocument, type PDFObject } from '../pdf/pdflib';
import { longText, readableBytes } from '../pdf/streams/streamBytes';
import { hexText } from '../pdf/textString';
import { namePairs, writeNameTree } from '../pdf/trees';
import { notedPictures } from '../pictures/notedPictures';
import { LONG_TEXTS, TECHNICAL_TYPES } from './saidEntries';
import { type FindWords, GONE, withoutWords } from './silenceTitles';

export interface SilencedWords {
  /** So many texts said them. */
  texts: number;
  /** Attached files, which stay as they are. */
  files: number;
}

const DATE = /^D:\d/;
const TECHNICAL_ENTRIES = ['DA', 'ID', 'NM', 'Lang', 'Producer', 'Registry', 'Ordering', 'CheckSum'];

/** Takes words out of all that a document says beside what its pages draw: properties, bookmarks, comments, scripts… */
export function silenceWords(doc: PDFDocument, find: FindWords): SilencedWords {
  const { catalog, context } = doc;
  let texts = 0;
  const without = (text: string) => (DATE.test(text) ? text : withoutWords(text, find));
  /** The digits of a place or a colour may look like an account number, and are none. */
  function withoutInData(text: string) {
    const data = parseJson(text);
    if (typeof data !== 'object') return without(text);
    const left = JSON.stringify(data, (_key, value) => (typeof value === 'string' ? without(value) : value));
    const said = JSON.stringify(parseJson(left), (_key, value) => (typeof value === 'number' ? null : value));
    if (find(said).length) return GONE;
    return left === JSON.stringify(data) ? text : left;
  }
  function silenced(text: string | undefined, isData = false) {
    const left = text && (isData ? withoutInData(text) : without(text));
    if (!left || left === text) return undefined;
    texts++;
    return hexText(left);
  }

  // Links lead there by these names.
  if (new NamedDestinations(catalog).all.some(({ key }) => silenced(destName(key)))) removeDestinations(doc);

  for (const [ref, object] of context.enumerateIndirectObjects()) {
    const whole = silenced(asText(object));
    if (whole) context.assign(ref, whole);
    const found: [PDFDict | PDFArray, PDFObject, PDFObject][] = [];
    forEachDirect(object, (value, container) => {
      const left = isTechnical(value, container) ? undefined : silenced(asText(value), isOwnData(value, container));
      if (left) found.push([container, value, left]);
    });
    for (const [container, value, left] of found) replaceIn(container, value, left);
  }
  for (const dict of allDicts(doc)) {
    for (const key of LONG_TEXTS) {
      const left = streamAt(dict, key) && silenced(longText(objectAt(dict, key)));
      if (left) setEntry(dict, key, left);
    }
    if (silenced(wordsOfXmp(streamAt(dict, 'Metadata')))) deleteEntries(dict, 'Metadata');
  }
  for (const picture of notedPictures(doc)) if (silenced(picture.words())) picture.forget();
  const form = dictAt(catalog, 'AcroForm');
  const data = [streamAt(form, 'XFA'), ...itemsAt(form, 'XFA').map(item => context.lookup(item))];
  const saidIn = (bytes: Uint8Array = new Uint8Array()) => unescapeXml(xmlDecoder(bytes).decode(bytes));
  if (data.some(part => silenced(saidIn(readableBytes(asStream(part)))))) deleteEntries(form, 'XFA');

  const names = dictAt(catalog, 'Names');
  // Its names have to be in order.
  if (texts && names)
    for (const [key] of names.entries()) {
      const tree = key.decodeText();
      writeNameTree(names, tree, namePairs(dictAt(names, tree)));
    }
  const onPages = doc.getPages().flatMap(page => annotations(page).filter(({ dict }) => entryAt(dict, 'FS')));
  return { texts, files: namePairs(dictAt(names, 'EmbeddedFiles')).length + onPages.length };
}

function isTechnical(value: PDFObject, container: PDFDict | PDFArray) {
  if (container instanceof PDFArray) return asName(container.get(0)) === 'Indexed';
  const isOne = TECHNICAL_ENTRIES.some(key => entryAt(container, key) === value);
  return isOne || TECHNICAL_TYPES.includes(nameAt(container, 'Type') ?? '');
}

/** What the program notes beside a comment or a header, to change it again. */
const isOwnData = (value: PDFObject, container: PDFDict | PDFArray) =>
  container instanceof PDFDict &&
  container.entries().some(([key, entry]) => entry === value && key.decodeText().startsWith('OPdf'));

function replaceIn(container: PDFDict | PDFArray, value: PDFObject, left: PDFObject) {
  if (container instanceof PDFDict) {
    for (const [key, entry] of container.entries()) if (entry === value) container.set(key, left);
  } else for (let at = 0; at < container.size(); at++) if (container.get(at) === value) container.set(at, left);
}

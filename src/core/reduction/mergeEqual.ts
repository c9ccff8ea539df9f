// What a file has several times, such as the fonts and pictures of joined documents, it is to have once.
import { groupBy } from '../../shared/groupBy';
import { replaceRefs } from '../pdf/cleanup';
import { serialise } from '../pdf/file/serialise';
import { asDict, dictAt, dictOf, entryAt, inheritedAt, itemsAt, nameAt, nameText } from '../pdf/objects';
import { PDFDict, type PDFDocument, type PDFObject, PDFRawStream, type PDFRef } from '../pdf/pdflib';

/** All other dictionaries are themselves, however equal: pages, annotations, layers, actions. */
export const SHAREABLE = ['Font', 'FontDescriptor', 'ExtGState', 'Encoding'];

/** Tags lead to such a stream, a layer shows it, or the editor finds its own by it: it may change alone. */
const OWN_KEY = /^(?:StructParents?|OC|OPdf.*)$/;

/** Fonts are equal once their descriptors are, and these once their programs are. */
const MOST_PASSES = 4;

type Entry = [PDFRef, PDFObject];

const isStream = (object: PDFObject) =>
  object instanceof PDFRawStream && !object.dict.keys().some(key => OWN_KEY.test(nameText(key)));
const isShareable = (object: PDFObject) =>
  object instanceof PDFDict && SHAREABLE.includes(nameAt(object, 'Type') ?? '');

/** Streams are compared as stored. Says how many objects have made way for an equal one. */
export function mergeEqual(doc: PDFDocument): number {
  const own = ownContents(doc);
  const entries = doc.context
    .enumerateIndirectObjects()
    .filter(([ref, object]) => !own.has(ref) && (isStream(object) || isShareable(object)));
  const groups = [...groupBy(entries, ([, object]) => sizeOf(object)).values()].filter(group => group.length > 1);
  const twins = new Map<PDFRef, PDFRef>();
  const latest = (ref: PDFRef): PDFRef => {
    const twin = twins.get(ref);
    return twin ? latest(twin) : ref;
  };

  for (let [pass, before] = [0, -1]; pass < MOST_PASSES && twins.size > before; pass++) {
    before = twins.size;
    for (const group of groups) findTwins(group, twins, latest);
  }
  replaceRefs(doc, new Map(Array.from(twins.keys(), ref => [ref, latest(ref)])));
  for (const ref of twins.keys()) doc.context.delete(ref);
  return twins.size;
}

/** Dictionaries are all compared with each other. */
const sizeOf = (object: PDFObject) => (object instanceof PDFRawStream ? object.getContentsSize() : -1);

/** The first of equal ones stays. */
function findTwins(group: readonly Entry[], twins: Map<PDFRef, PDFRef>, latest: (ref: PDFRef) => PDFRef) {
  const seen = new Map<string, [PDFRef, Uint8Array][]>();
  for (const [ref, object] of group) {
    if (twins.has(ref)) continue;
    const data = object instanceof PDFRawStream ? object.getContents() : new Uint8Array();
    const key = `${dictKey(dictOf(object) as PDFDict, latest)}|${sample(data)}`;
    const others = seen.get(key) ?? [];
    const twin = others.find(([, other]) => areEqual(data, other));
    if (twin) twins.set(ref, twin[0]);
    else seen.set(key, [...others, [ref, data]]);
  }
}

const dictKey = (dict: PDFDict, latest: (ref: PDFRef) => PDFRef) =>
  dict
    .entries()
    .filter(([key]) => nameText(key) !== 'Length')
    .map(([key, value]) => `${key.asString()} ${serialise(value, ref => latest(ref).toString())}`)
    .sort()
    .join('\n');

/** The content of pages whose own tags and layers say what it is. */
function ownContents(doc: PDFDocument): ReadonlySet<PDFObject> {
  const marked = doc
    .getPages()
    .filter(
      ({ node }) => entryAt(node, 'StructParents') || dictAt(asDict(inheritedAt(node, 'Resources')), 'Properties'),
    );
  return new Set(marked.flatMap(({ node }) => itemsAt(node, 'Contents')));
}

const SAMPLES = 64;

/** Tells most data of the same length apart, however long it is. */
function sample(data: Uint8Array) {
  const step = Math.max(1, data.length / SAMPLES);
  let text = '';
  for (let at = 0; at < data.length; at += step) text += String.fromCharCode(data[Math.floor(at)] as number);
  return text;
}

function areEqual(data: Uint8Array, other: Uint8Array) {
  for (let at = 0; at < data.length; at++) if (data[at] !== other[at]) return false;
  return true;
}

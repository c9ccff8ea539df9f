// What the editor has added to a page, as it stands in the file. Its content streams, its forms and its group all bear a
// mark: what it is called there means nothing.
import { sha256 } from '@noble/hashes/sha2.js';
import { isLayerStream, pageContentStreams } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { isolateResources } from '../content/resources';
import { CONDITIONAL_KEY } from '../document/readLayers';
import { cloneDirect } from '../pdf/cloneDirect';
import {
  asDict,
  asStream,
  deleteEntries,
  dictAt,
  dictOf,
  entriesOf,
  entryAt,
  inheritedAt,
  itemsAt,
  nameAt,
  pdfName,
  setEntry,
} from '../pdf/objects';
import { type PDFDict, type PDFObject, type PDFPage, PDFRef, type PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1, latin1Bytes, toHex } from '../pdf/strings';

/** On a content stream, a form or a group. */
export const LAYER_KEY = 'OPdfLayer';
/** Of the form that the page draws last: `storedObjects`. */
export const LAYER_DATA_KEY = 'OPdfData';
/** Of the same form: the `DecorationsLook` of the page. */
export const DRAWN_KEY = 'OPdfDrawn';
/** Of the same form: tells what it draws from what another program has made of it. */
const SUM_KEY = 'OPdfSum';
export const LAYER_KEYS = [LAYER_KEY, LAYER_DATA_KEY, DRAWN_KEY, SUM_KEY] as const;

const isOfLayer = (object: PDFObject | undefined) => !!entryAt(dictOf(object), LAYER_KEY);

const resourcesOf = ({ node }: PDFPage) => asDict(inheritedAt(node, 'Resources'));

export const hasOwnLayer = (page: PDFPage) => pageContentStreams(page).some(isLayerStream);

const MARKS = new Set(['BMC', 'BDC', 'EMC', 'MP', 'DP']);

/** Of what it draws: whoever tags the page, or takes its tags away, changes none of that. */
function sumOf(form: PDFStream) {
  const data = readableBytes(form) ?? new Uint8Array();
  const drawn = parseContent(data).flatMap(({ op, start, end }) =>
    MARKS.has(op) ? [] : latin1(data.subarray(start, end)).split(/\s+/).filter(Boolean),
  );
  return toHex(sha256(latin1Bytes(drawn.join(' '))).subarray(0, 8));
}

export const noteDrawn = (form: PDFStream | undefined) => form && setEntry(form.dict, SUM_KEY, pdfName(sumOf(form)));

/** Whether another program has changed what the form draws: its private copy may hold words that have gone since. */
export function isChangedByOthers(form: PDFStream): boolean {
  const sum = nameAt(form.dict, SUM_KEY);
  return sum !== undefined && sum !== sumOf(form);
}

/** The program itself has written anew what a form draws. */
export function keepDrawn(now: PDFStream, before: PDFStream) {
  if (entryAt(before.dict, SUM_KEY) && !isChangedByOthers(before)) noteDrawn(now);
}

/** Thousands of pages can share theirs. */
const lookedThrough = new WeakSet<PDFDict>();

/** What another program has taken out of the layer of a page must not stay in the private copy. */
export function dropOldCopies(page: PDFPage) {
  const forms = dictAt(resourcesOf(page), 'XObject');
  if (!forms || lookedThrough.has(forms)) return;
  lookedThrough.add(forms);
  for (const [, form] of entriesOf(forms)) {
    const stream = isOfLayer(form) ? asStream(form) : undefined;
    if (stream && isChangedByOthers(stream)) deleteEntries(stream.dict, LAYER_DATA_KEY);
  }
}

/** The names under which the page finds the editor's group. */
export const groupNames = (page: PDFPage) =>
  entriesOf(dictAt(resourcesOf(page), 'Properties')).flatMap(([name, group]) => (isOfLayer(group) ? name : []));

/** What the page draws with that is marked. */
export const layerParts = (page: PDFPage): PDFObject[] =>
  [...pageContentStreams(page), ...entriesOf(dictAt(resourcesOf(page), 'XObject')).map(([, form]) => form)].flatMap(
    part => (part && isOfLayer(part) ? part : []),
  );

export const layerDicts = (page: PDFPage) => layerParts(page).map(part => dictOf(part) as PDFDict);

/** How many states the layer closes after the content, but for its own. */
export function restoresOf(page: PDFPage): number | undefined {
  const texts = pageContentStreams(page, isLayerStream).map(stream =>
    latin1(readableBytes(stream) ?? new Uint8Array()),
  );
  const closing = texts.find(text => /^[\sQ]*Q\s*$/.test(text));
  return closing === undefined ? undefined : closing.replace(/\s/g, '').length - 1;
}

/**
 * Takes the layer off the page. Only what was read and is written again may go. Gives what other pages may go on listing
 * among their resources without drawing it.
 */
export function stripLayer(page: PDFPage): PDFRef[] {
  const { context } = page.doc;
  const streams = itemsAt(page.node, 'Contents');
  setEntry(
    page.node,
    'Contents',
    streams.filter(entry => !isOfLayer(context.lookup(entry))),
  );
  const forms = dictAt(resourcesOf(page), 'XObject')?.values() ?? [];
  const ofLayers = forms.filter((form): form is PDFRef => form instanceof PDFRef && isOfLayer(context.lookup(form)));
  isolateResources(page);
  for (const kind of ['XObject', 'Properties']) {
    const resources = dictAt(resourcesOf(page), kind);
    for (const [name, resource] of entriesOf(resources))
      if (isOfLayer(resource) || entryAt(dictOf(resource), CONDITIONAL_KEY)) deleteEntries(resources, name);
  }
  // Each has a stream that draws it, and two more are around the content. With others, the page shares its list.
  return ofLayers.length > streams.filter(entry => isOfLayer(context.lookup(entry))).length - 2 ? ofLayers : [];
}

/** What became content, by what it was: pages share it. */
const contents = new WeakMap<PDFObject, PDFRef>();

/** A layer that can't be read stays, as content like any other. Other pages may share its parts, and keep their marks. */
export function makeLayerContent(page: PDFPage) {
  const { context } = page.doc;
  const unmarked = (entry: PDFObject) => {
    const stream = asStream(context.lookup(entry));
    if (!stream || !isOfLayer(stream)) return entry;
    const known = contents.get(stream);
    if (known) return known;
    const copy = cloneDirect(stream, context);
    deleteEntries(copy.dict, ...LAYER_KEYS);
    const ref = context.register(copy);
    contents.set(stream, ref);
    return ref;
  };
  setEntry(page.node, 'Contents', itemsAt(page.node, 'Contents').map(unmarked));
  isolateResources(page);
  const forms = dictAt(resourcesOf(page), 'XObject');
  for (const [name] of entriesOf(forms)) setEntry(forms as PDFDict, name, unmarked(entryAt(forms, name) as PDFObject));
  const groups = dictAt(resourcesOf(page), 'Properties') as PDFDict;
  // A membership without layers always shows what refers to it.
  for (const name of groupNames(page)) setEntry(groups, name, { Type: 'OCMD' });
}

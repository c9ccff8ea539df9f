import { pageContentBytes } from '../content/pageContent';
import { appearancesOn, contentOf, pruneResources } from '../content/resources';
import { annotations } from '../pdf/annotations';
import { deflate } from '../pdf/deflate';
import {
  asDict,
  deleteEntries,
  dictAt,
  dictOf,
  entriesOf,
  entryAt,
  inheritedAt,
  itemsAt,
  setEntry,
} from '../pdf/objects';
import {
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
  type PDFRef,
  PDFStream,
} from '../pdf/pdflib';
import { streamBytes } from '../pdf/streamBytes';
import type { Letters } from '../redaction/fonts/forgetLetters';
import { removeWithAnswers } from '../redaction/redactBeside';
import { cutLayers } from './cutLayers';
import { dropLayers } from './dropUnusedLayers';
import { finalContent, isHiddenObject } from './finalContent';
import { isOwnStream, noteLostLetters, removeHiddenLetters, replaceOwnContent } from './hiddenLetters';
import { layerProperties, shownBy } from './readLayers';
import { createVerdicts, type VerdictOf } from './settledGroups';

/** What can draw something that has layers. */
const DRAWING = ['XObject', 'Pattern', 'Font', 'ExtGState'];

/**
 * Makes layers final, as the document opens with them: what they show becomes ordinary content, and what they hide
 * leaves the file. Gives the pages that have lost something, each with the numbers of its tagged content that has.
 */
export async function flattenLayers(
  out: PDFDocument,
  layers: readonly PDFRef[],
  removedLetters: Letters,
): Promise<ReadonlyMap<PDFPage, ReadonlySet<number>>> {
  const losing = new Map<PDFPage, ReadonlySet<number>>();
  const properties = layerProperties(out);
  if (!properties || layers.length === 0) return losing;
  const isShown = shownBy(dictAt(properties, 'D'));
  const verdictOf = createVerdicts(out.context, new Map(layers.map(layer => [layer, isShown(layer)])));
  const pages = out.getPages();
  for (const page of pages) {
    const lost = await settlePage(page, verdictOf, removedLetters);
    if (settleAnnotations(page, verdictOf) || lost) losing.set(page, lost ?? new Set());
  }
  // Which pages draw a form that has lost something is not known.
  if (await settleDrawn(out.context, pages, verdictOf)) {
    for (const page of pages) if (!losing.has(page)) losing.set(page, new Set());
  }
  if (losing.size) pruneResources(pages);

  dropLayers(properties, layers, true);
  if (itemsAt(properties, 'OCGs').length === 0) deleteEntries(out.catalog, 'OCProperties');
  return losing;
}

/** Tells whether some have gone. */
function settleAnnotations(page: PDFPage, verdictOf: VerdictOf): boolean {
  const before = annotations(page);
  if (before.some(({ dict }) => isHiddenObject(dict, verdictOf))) {
    removeWithAnswers(page, ({ dict }) => isHiddenObject(dict, verdictOf));
  }
  const left = annotations(page);
  for (const { dict } of left) if (verdictOf(entryAt(dict, 'OC'))) deleteEntries(dict, 'OC');
  return left.length < before.length;
}

/** Gives the numbers of the tagged content that has lost something, if anything has gone. */
async function settlePage(page: PDFPage, verdictOf: VerdictOf, removedLetters: Letters) {
  const resources = () => asDict(inheritedAt(page.node, 'Resources'));
  if (!namesFinal(resources(), verdictOf)) return undefined;
  const content = pageContentBytes(page, isOwnStream);
  const cut = cutSimply(content, resources(), verdictOf);
  if (cut) {
    noteLostLetters(page, cut.lostText, removedLetters);
    if (cut.data) await writeOwnContent(page, cut.data);
    return cut.hasLost ? new Set<number>() : undefined;
  }

  const final = finalContent(content, resources(), verdictOf);
  if (!final) return undefined;
  const hasLeftLetters = final.hasLostText && (await removeHiddenLetters(page, verdictOf, removedLetters));
  const rest = hasLeftLetters && finalContent(pageContentBytes(page, isOwnStream), resources(), verdictOf);
  await writeOwnContent(page, (rest || final).data);
  return final.hasLost ? final.lost : undefined;
}

async function writeOwnContent(page: PDFPage, data: Uint8Array<ArrayBuffer>) {
  const packed = PDFRawStream.of(page.doc.context.obj({ Filter: 'FlateDecode' }), await deflate(data));
  replaceOwnContent(page, page.doc.context.register(packed));
}

const cutSimply = (data: Uint8Array, resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  hidesDrawings(resources, verdictOf)
    ? undefined
    : cutLayers(data, name => verdictOf(entryAt(dictAt(resources, 'Properties'), name)));

const hidesDrawings = (resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  entriesOf(dictAt(resources, 'XObject')).some(([, object]) => isHiddenObject(object, verdictOf));

const namesFinal = (resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  !!dictAt(resources, 'Properties')
    ?.values()
    .some(value => verdictOf(value) !== undefined);

/** Forms, patterns, letters and appearances; tells whether one of them has lost something. */
async function settleDrawn(context: PDFContext, pages: readonly PDFPage[], verdictOf: VerdictOf): Promise<boolean> {
  const refs = new Map<PDFObject, PDFRef>(
    context.enumerateIndirectObjects().flatMap(([ref, object]) => (object instanceof PDFStream ? [[object, ref]] : [])),
  );
  const seen = new Set<PDFObject>();
  const waiting: { object: PDFObject; around: PDFDict | undefined }[] = [];
  const wait = (object: PDFObject | undefined, around: PDFDict | undefined) => {
    if (!object || seen.has(object)) return;
    seen.add(object);
    waiting.push({ object, around });
  };
  const groups: (PDFDict | undefined)[] = [];
  const waitFor = (resources: PDFDict | undefined) => {
    if (!resources || seen.has(resources)) return;
    seen.add(resources);
    groups.push(dictAt(resources, 'Properties'));
    for (const kind of DRAWING) for (const [, object] of entriesOf(dictAt(resources, kind))) wait(object, resources);
  };
  for (const page of pages) {
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    waitFor(resources);
    for (const look of appearancesOn(page)) wait(look, resources);
  }

  let hasLost = false;
  /** Something still leads to them where content could not be followed. */
  const gone: PDFRef[] = [];
  for (const { object, around } of waiting) {
    const own = verdictOf(entryAt(dictOf(object), 'OC'));
    const ref = refs.get(object);
    if (own === false && ref) {
      gone.push(ref);
      continue;
    }
    if (own) deleteEntries(dictOf(object), 'OC');
    const content = contentOf(object);
    if (!content) continue;
    const resources = dictAt(content.holder, 'Resources') ?? around;
    waitFor(resources);
    if (!namesFinal(resources, verdictOf)) continue;
    for (const stream of content.streams) {
      const place = refs.get(stream);
      if (!place) continue;
      const data = streamBytes(stream);
      const final = cutSimply(data, resources, verdictOf) ?? finalContent(data, resources, verdictOf);
      if (!final?.data) continue;
      const packed = await packedAnew(stream, final.data);
      // They describe it as it was.
      if (final.hasLost) deleteEntries(packed.dict, 'Metadata', 'AF', 'OPI', 'Ref');
      context.assign(place, packed);
      hasLost ||= final.hasLost;
    }
  }
  // Nothing names them any more.
  for (const dict of groups)
    for (const [key, value] of dict?.entries() ?? []) if (verdictOf(value) !== undefined) dict?.delete(key);
  for (const ref of gone) {
    context.assign(ref, context.stream('', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 0, 0] }));
  }
  return hasLost || gone.length > 0;
}

async function packedAnew({ dict }: PDFStream, data: Uint8Array<ArrayBuffer>) {
  const copy = dict.clone();
  deleteEntries(copy, 'Length', 'DecodeParms', 'DL', 'F', 'FFilter', 'FDecodeParms', 'PieceInfo');
  setEntry(copy, 'Filter', 'FlateDecode');
  return PDFRawStream.of(copy, await deflate(data));
}

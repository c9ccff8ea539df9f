import { removeWithAnswers } from '../comments/redactBeside';
import { isOwnStream, pageContentBytes } from '../content/pageContent';
import { appearancesOn, contentOf, DRAWING, pruneResources } from '../content/resources';
import { layerProperties, shownBy } from '../document/readLayers';
import { annotations, type PageAnnotation } from '../pdf/annotations';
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
} from '../pdf/objects';
import {
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  type PDFRef,
  PDFStream,
} from '../pdf/pdflib';
import { packedAnew } from '../pdf/streams/packedAnew';
import { streamBytes } from '../pdf/streams/streamBytes';
import type { Letters } from '../redaction/fonts/forgetLetters';
import { cutLayers } from './cutLayers';
import { dropLayers } from './dropUnusedLayers';
import { finalContent, isHiddenObject } from './finalContent';
import { noteLostLetters, removeHiddenLetters, replaceOwnContent } from './hiddenLetters';
import { type PackLater, packLater } from './packLater';
import { createVerdicts, type VerdictOf, verdictsIn } from './settledGroups';
import { silenceDrawn } from './silenceDrawn';

/** What has gone with the hidden layers. */
export interface FinalLoss {
  /** The pages that have lost something, each with the numbers of its tagged content that has. */
  pages: ReadonlyMap<PDFPage, ReadonlySet<number>>;
  /** The forms that have lost something, in the same way. */
  forms: ReadonlyMap<PDFObject, ReadonlySet<number>>;
  /** Of comments. */
  files: readonly PDFObject[];
}

/**
 * Makes layers final, as the document opens with them: what they show becomes ordinary content, and what they hide
 * leaves the file.
 */
export async function flattenLayers(
  out: PDFDocument,
  layers: readonly PDFRef[],
  removedLetters: Letters,
): Promise<FinalLoss> {
  const losing = new Map<PDFPage, ReadonlySet<number>>();
  const properties = layerProperties(out);
  if (!properties || layers.length === 0) return { pages: losing, forms: new Map(), files: [] };
  const isShown = shownBy(dictAt(properties, 'D'));
  const verdictOf = createVerdicts(out.context, new Map(layers.map(layer => [layer, isShown(layer)])));
  const pages = out.getPages();
  const files: PDFObject[] = [];
  const packing = packLater(out.context);
  for (const page of pages) {
    const lost = await settlePage(page, verdictOf, removedLetters, packing);
    const removed = settleAnnotations(page, verdictOf);
    files.push(...(removed ?? []));
    if (removed || lost) losing.set(page, lost ?? new Set());
  }
  const forms = await settleDrawn(out.context, pages, verdictOf);
  // A page may draw what has lost something in other ways than these too.
  if (forms) for (const page of pages) losing.set(page, await silencePage(page, forms, packing, losing.get(page)));
  if (losing.size) pruneResources(pages);
  await packing.finish();

  dropLayers(properties, layers, true);
  if (itemsAt(properties, 'OCGs').length === 0) deleteEntries(out.catalog, 'OCProperties');
  return { pages: losing, forms: forms ?? new Map(), files };
}

/** Gives the files that went with them, if some have gone. */
function settleAnnotations(page: PDFPage, verdictOf: VerdictOf): PDFObject[] | undefined {
  const isHidden = ({ dict }: PageAnnotation) => isHiddenObject(dict, verdictOf);
  const files = annotations(page).some(isHidden) ? removeWithAnswers(page, isHidden) : undefined;
  for (const { dict } of annotations(page)) if (verdictOf(entryAt(dict, 'OC'))) deleteEntries(dict, 'OC');
  return files;
}

async function silencePage(
  page: PDFPage,
  forms: FinalLoss['forms'],
  packing: PackLater,
  lost: ReadonlySet<number> = new Set(),
) {
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const silenced = silenceDrawn(
    () => pageContentBytes(page, isOwnStream),
    resources,
    drawing => !!drawing && forms.has(drawing),
  );
  if (silenced?.data) replaceOwnContent(page, await packing.add(silenced.data));
  return silenced ? new Set([...lost, ...silenced.lost]) : lost;
}

/** Gives the numbers of the tagged content that has lost something, if anything has gone. */
async function settlePage(page: PDFPage, verdictOf: VerdictOf, removedLetters: Letters, packing: PackLater) {
  const resources = () => asDict(inheritedAt(page.node, 'Resources'));
  if (!namesFinal(resources(), verdictOf)) return undefined;
  const content = pageContentBytes(page, isOwnStream);
  const cut = cutSimply(content, resources(), verdictOf);
  if (cut) {
    noteLostLetters(page, cut.lostText, removedLetters);
    if (cut.data) replaceOwnContent(page, await packing.add(cut.data));
    return cut.hasLost ? new Set<number>() : undefined;
  }

  const final = finalContent(content, resources(), verdictOf);
  if (!final) return undefined;
  const hasLeftLetters = final.hasLostText && (await removeHiddenLetters(page, verdictOf, removedLetters));
  const rest = hasLeftLetters && finalContent(pageContentBytes(page, isOwnStream), resources(), verdictOf);
  replaceOwnContent(page, await packing.add((rest || final).data));
  return final.hasLost ? final.lost : undefined;
}

const cutSimply = (data: Uint8Array, resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  hidesDrawings(resources, verdictOf) ? undefined : cutLayers(data, verdictsIn(resources, verdictOf));

const hidesDrawings = (resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  entriesOf(dictAt(resources, 'XObject')).some(([, object]) => isHiddenObject(object, verdictOf));

const namesFinal = (resources: PDFDict | undefined, verdictOf: VerdictOf) =>
  !!dictAt(resources, 'Properties')
    ?.values()
    .some(value => verdictOf(value) !== undefined);

/** What pages draw through their resources, each once, with the resources around it. */
class DrawnObjects {
  readonly waiting: { object: PDFObject; around: PDFDict | undefined }[] = [];
  /** The groups that the resources name for marked content. */
  readonly groups: (PDFDict | undefined)[] = [];
  private readonly seen = new Set<PDFObject>();

  constructor(pages: readonly PDFPage[]) {
    for (const page of pages) {
      const resources = asDict(inheritedAt(page.node, 'Resources'));
      this.addAllOf(resources);
      for (const look of appearancesOn(page)) this.add(look, resources);
    }
  }

  private add(object: PDFObject | undefined, around: PDFDict | undefined) {
    if (!object || this.seen.has(object)) return;
    this.seen.add(object);
    this.waiting.push({ object, around });
  }

  addAllOf(resources: PDFDict | undefined) {
    if (!resources || this.seen.has(resources)) return;
    this.seen.add(resources);
    this.groups.push(dictAt(resources, 'Properties'));
    for (const kind of DRAWING)
      for (const [, object] of entriesOf(dictAt(resources, kind))) this.add(object, resources);
  }
}

/** Forms, patterns, letters and appearances; gives those that have lost something, if there are any. */
async function settleDrawn(context: PDFContext, pages: readonly PDFPage[], verdictOf: VerdictOf) {
  const refs = new Map<PDFObject, PDFRef>(
    context.enumerateIndirectObjects().flatMap(([ref, object]) => (object instanceof PDFStream ? [[object, ref]] : [])),
  );
  const drawn = new DrawnObjects(pages);
  const losing = new Map<PDFObject, ReadonlySet<number>>();
  const formsAround: { place: PDFRef; resources: PDFDict | undefined }[] = [];
  /** Something still leads to them where content could not be followed. */
  const gone: PDFRef[] = [];
  for (const { object, around } of drawn.waiting) {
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
    drawn.addAllOf(resources);
    if (ref) formsAround.push({ place: ref, resources });
    if (!namesFinal(resources, verdictOf)) continue;
    for (const stream of content.streams) {
      const place = refs.get(stream);
      const lost = place && (await settleStream(stream, place, resources, verdictOf));
      if (lost) losing.set(place, lost);
    }
  }
  // Nothing names these groups any more.
  for (const dict of drawn.groups)
    for (const [key, value] of dict?.entries() ?? []) if (verdictOf(value) !== undefined) dict?.delete(key);
  for (const ref of gone) {
    context.assign(ref, context.stream('', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 0, 0] }));
    losing.set(ref, new Set());
  }
  await silenceForms(context, formsAround, losing);
  return losing.size ? losing : undefined;
}

/** Gives the numbers of the tagged content that has lost something, if anything has gone. */
async function settleStream(
  stream: PDFStream,
  place: PDFRef,
  resources: PDFDict | undefined,
  verdictOf: VerdictOf,
): Promise<ReadonlySet<number> | undefined> {
  const data = streamBytes(stream);
  const final = cutSimply(data, resources, verdictOf) ?? finalContent(data, resources, verdictOf);
  if (!final?.data) return undefined;
  const packed = await packedAnew(stream, final.data);
  // These entries describe the form as it was.
  if (final.hasLost) deleteEntries(packed.dict, 'Metadata', 'AF', 'OPI', 'Ref');
  stream.dict.context.assign(place, packed);
  if (!final.hasLost) return undefined;
  return 'lost' in final ? final.lost : new Set();
}

/** Forms that draw one that has lost something have done so too. */
async function silenceForms(
  context: PDFContext,
  forms: readonly { place: PDFRef; resources: PDFDict | undefined }[],
  losing: Map<PDFObject, ReadonlySet<number>>,
) {
  let fresh = new Set(losing.keys());
  while (fresh.size) {
    const latest = fresh;
    fresh = new Set();
    for (const { place, resources } of forms) {
      const stream = asStream(context.lookup(place));
      if (!stream) continue;
      const found = silenceDrawn(
        () => streamBytes(stream),
        resources,
        drawing => !!drawing && latest.has(drawing),
      );
      if (!found) continue;
      if (found.data) context.assign(place, await packedAnew(stream, found.data));
      if (!losing.has(place)) fresh.add(place);
      losing.set(place, new Set([...(losing.get(place) ?? []), ...found.lost]));
    }
  }
}

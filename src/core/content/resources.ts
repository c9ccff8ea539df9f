// The resources of a page (ISO 32000-1, 7.8.3). Many writers give all pages the same ones.
import { annotations } from '../pdf/annotations';
import { Scanner } from '../pdf/file/scanner';
import { borrow } from '../pdf/lentObjects';
import {
  asBytes,
  asDict,
  asStream,
  dictAt,
  dictOf,
  ensureDict,
  entriesOf,
  entryAt,
  inheritedAt,
  nameAt,
  nameText,
  objectAt,
  setEntry,
  streamAt,
} from '../pdf/objects';
import { type PDFDict, type PDFObject, type PDFPage, PDFRef, type PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { pageContentStreams } from './pageContent';

const PRUNED = ['XObject', 'Pattern', 'Shading', 'Font', 'ExtGState', 'Properties', 'ColorSpace'];
/** The kinds of resources that can draw something in their turn. */
export const DRAWING = ['XObject', 'Pattern', 'Font', 'ExtGState'];
const MAX_DEPTH = 64;
const [SLASH, D, O] = [0x2f, 0x44, 0x6f];

/** Several kinds may have the same name. Only what is drawn is told from the others, by its operator. */
const ofKind = (kind: string, name: string) => `${kind} ${name}`;
/** These are used without being named. */
const DEFAULT_SPACES = ['DefaultGray', 'DefaultRGB', 'DefaultCMYK'].map(name => ofKind('ColorSpace', name));
const UNDRAWN = PRUNED.filter(kind => kind !== 'XObject');

function ownCopy(resources: PDFDict, kinds: readonly string[]) {
  const copy = resources.clone();
  for (const kind of kinds) if (dictAt(copy, kind)) setEntry(copy, kind, dictAt(copy, kind)?.clone());
  return copy;
}

/** A copy to which resources can be added without their appearing wherever the others are used. */
export const ownResources = (resources: PDFDict) => ownCopy(resources, PRUNED);

/** A stage calls this before it adds a resource to a page, or it would appear on all pages that share them. */
export function isolateResources({ node }: PDFPage) {
  const resources = asDict(inheritedAt(node, 'Resources'));
  if (resources) setEntry(node, 'Resources', ownResources(resources));
}

/** What a page may draw or write with, and what its marks may say of that. */
export function drawnBy({ node }: PDFPage): PDFRef[] {
  const resources = asDict(inheritedAt(node, 'Resources'));
  const lists = ['XObject', 'Pattern', 'Font', 'Properties'].flatMap(kind => dictAt(resources, kind) ?? []);
  return lists.flatMap(list => list.values()).filter(value => value instanceof PDFRef);
}

/** Gives the name under which content draws it: `formatName` writes it. `resources` are nobody else's. */
export function addResource(resources: PDFDict, kind: string, resource: PDFObject, prefix = 'OPdf'): string {
  const names = ensureDict(resources, kind);
  let number = names.keys().length + 1;
  while (entryAt(names, `${prefix}${number}`)) number++;
  setEntry(names, `${prefix}${number}`, resource);
  return `${prefix}${number}`;
}

/** As `ofKind` writes them; or nothing where content can't be read, and may use any name. */
type Used = Set<string> | undefined;

/**
 * Takes out of the pages' resources, and out of those of the forms that they draw, what they don't use: the images and
 * forms of pages that were left out would stay in the file otherwise.
 */
export function pruneResources(pages: readonly PDFPage[]) {
  /** By what is drawn, and by the resources that it draws with. */
  const known = new Map<PDFDict, Map<PDFDict | undefined, Used>>();
  // Readers draw a field or a free text anew with the font that its /DA names, wherever they find that.
  const appearanceTexts = pages.flatMap(annotations).map(({ dict }) => asBytes(inheritedAt(dict, 'DA')));
  const alwaysUsed = new Set([...DEFAULT_SPACES, ...namesIn(appearanceTexts.filter(text => text !== undefined))]);

  function unusedIn(resources: PDFDict | undefined, used: Set<string>) {
    const isUsed = (kind: string, name: string) => [used, alwaysUsed].some(names => names.has(ofKind(kind, name)));
    return PRUNED.flatMap(kind => {
      const names = dictAt(resources, kind)?.keys() ?? [];
      return names.filter(name => !isUsed(kind, nameText(name))).map(name => [kind, name] as const);
    });
  }

  /** `drawn` is drawn beside the streams, without being named in them. */
  function prune(
    holder: PDFDict,
    streams: PDFStream[],
    around: PDFDict | undefined,
    depth: number,
    drawn: PDFObject[] = [],
  ): Used {
    const own = dictAt(holder, 'Resources');
    const uses = known.get(holder) ?? new Map<PDFDict | undefined, Used>();
    known.set(holder, uses);
    const key = own ? undefined : around;
    if (uses.has(key) || depth > MAX_DEPTH) return uses.get(key);
    const contents = streams.flatMap(stream => readableBytes(stream) ?? []);
    const names = namesIn(contents);
    uses.set(key, names);

    // Readers look further out for what a form's own resources lack, so its names count here too.
    const resources = own ?? around;
    let isKnown = contents.length === streams.length;
    const follow = (object: PDFObject | undefined) => {
      for (const space of namedSpaces(object)) names.add(ofKind('ColorSpace', space));
      const inner = contentOf(object);
      const used = inner && prune(inner.holder, inner.streams, resources, depth + 1);
      if (inner && !used) isKnown = false;
      for (const name of used ?? []) names.add(name);
    };
    for (const space of namedSpaces(holder)) names.add(ofKind('ColorSpace', space));
    for (const object of drawn) follow(object);
    const lists = new Map(PRUNED.map(kind => [kind, dictAt(resources, kind)]));
    for (const used of names) {
      const end = used.indexOf(' ');
      const [list, name] = [lists.get(used.slice(0, end)), used.slice(end + 1)];
      if (list && !isLentAt(list, name)) follow(objectAt(list, name));
    }

    if (!isKnown) uses.set(key, undefined);
    else if (own) {
      const unused = unusedIn(own, names);
      uses.set(key, namesBeyond(own, names));
      if (unused.length) {
        const pruned = ownCopy(own, PRUNED);
        for (const [kind, name] of unused) dictAt(pruned, kind)?.delete(name);
        setEntry(holder, 'Resources', pruned);
      }
    }
    return uses.get(key);
  }

  for (const page of pages) prune(page.node, pageContentStreams(page), undefined, 0, appearancesOn(page));
}

/** Some writers name the colour spaces of images, shadings and groups as content does. */
function namedSpaces(resource: PDFObject | undefined) {
  const dict = dictOf(resource);
  const holders = [dict, dictOf(objectAt(dict, 'Shading'))];
  const names = [...holders.map(holder => nameAt(holder, 'ColorSpace')), nameAt(dictAt(dict, 'Group'), 'CS')];
  return names.filter(name => name !== undefined);
}

/** Without what a form has among its own resources: further out, something else bears these names. */
function namesBeyond(own: PDFDict, names: ReadonlySet<string>) {
  const left = new Set(names);
  for (const kind of PRUNED)
    for (const name of dictAt(own, kind)?.keys() ?? []) left.delete(ofKind(kind, nameText(name)));
  return left;
}

/** A font that nobody has asked for yet: it draws nothing else, and can stay so. */
function isLentAt(names: PDFDict, name: string) {
  const entry = entryAt(names, name);
  return entry instanceof PDFRef && borrow(names.context, entry);
}

/** All that looks like a name, also in strings and images: too many do no harm. */
function namesIn(contents: readonly Uint8Array[]): Set<string> {
  const names = new Set<string>();
  const met = new Set<string>();
  for (const bytes of contents) {
    const scanner = new Scanner(bytes);
    for (let at = bytes.indexOf(SLASH); at >= 0; at = bytes.indexOf(SLASH, scanner.at)) {
      scanner.at = at;
      const name = scanner.name();
      if (!met.has(name)) for (const kind of UNDRAWN) names.add(ofKind(kind, name));
      met.add(name);
      const end = scanner.at;
      const next = scanner.nextByte();
      // The operator may stand in the next stream.
      if (next < 0 || (next === D && scanner.peek(1) === O)) names.add(ofKind('XObject', name));
      scanner.at = end;
    }
  }
  return names;
}

const streamsIn = (dict: PDFDict | undefined) => entriesOf(dict).flatMap(([, value]) => asStream(value) ?? []);

/** Of a form, a tiling pattern, a soft mask or a Type 3 font. */
export function contentOf(resource: PDFObject | undefined): { holder: PDFDict; streams: PDFStream[] } | undefined {
  const dict = dictOf(resource);
  if (dict && nameAt(dict, 'Subtype') === 'Type3')
    return { holder: dict, streams: streamsIn(dictAt(dict, 'CharProcs')) };
  const stream = asStream(resource) ?? streamAt(dictAt(dict, 'SMask'), 'G');
  const isContent = stream && (nameAt(stream.dict, 'Subtype') === 'Form' || objectAt(stream.dict, 'BBox'));
  return isContent ? { holder: stream.dict, streams: [stream] } : undefined;
}

/** All states of one annotation, and the icons of a button. */
export const appearancesOf = (annotation: PDFDict) =>
  [...entriesOf(dictAt(annotation, 'AP')), ...entriesOf(dictAt(annotation, 'MK'))].flatMap(
    ([, value]) => asStream(value) ?? streamsIn(asDict(value)),
  );

export const appearancesOn = (page: PDFPage) => annotations(page).flatMap(({ dict }) => appearancesOf(dict));

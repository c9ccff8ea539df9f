// Pages that lead to nothing but what they show, and files that have little beside such pages. No stage does anything to
// them: whatever isn't known here is left to the stages.
import { append } from '../../shared/append';
import type { PageRef } from '../document/pageRef';
import { destOf, resolverOf } from '../links/destinations';
import { outlineNodes } from '../links/outlineTree';
import { borrowingContext } from '../pdf/borrowingContext';
import { refsFrom } from '../pdf/cleanup';
import { lentAt } from '../pdf/lentObjects';
import {
  asDict,
  asRef,
  dictAt,
  dictOf,
  entryAt,
  holderOf,
  itemsAt,
  nameAt,
  nameText,
  objectAt,
  storedEntries,
} from '../pdf/objects';
import { isLostPage } from '../pdf/openPdf';
import {
  PDFArray,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from '../pdf/pdflib';
import { isProtected } from '../protection/security';
import type { BuildOptions } from './build';

const words = (text: string) => new Set(text.split(/\s+/));

/** What the catalogue says of the file as a whole. */
export const OF_WHOLE = words(
  'Version Extensions ViewerPreferences PageLayout PageMode Metadata Lang OutputIntents MarkInfo',
);
const OF_FILE = new Set([
  ...OF_WHOLE,
  ...words('Type Pages Names Dests Outlines PageLabels OpenAction Perms DSS PieceInfo'),
]);
const OF_BOOKMARK = words('Title A Dest C F Parent Prev Next First Last Count');
const OF_ACTION = words('Type S D URI IsMap');
const OF_LINK = words('Type Subtype Rect Border BS C H A Dest F P M NM QuadPoints');
/** What a page of a part has no more, or has anew. */
const NOT_CARRIED = words('Parent PieceInfo DPart Annots');
const OF_PAGE = new Set([
  ...NOT_CARRIED,
  ...words(
    'Type Contents Resources MediaBox CropBox BleedBox TrimBox ArtBox Rotate UserUnit Group Thumb Tabs LastModified',
  ),
]);
const NAMES_PAGE = words('id sourceId pageIndex');
const IDLE_OPTIONS = words('extras passwords names title takenFrom isExtract binaries pictures onStep formGroups');
const IDLE_EXTRAS = words('info redactionStyle thumbnails security');

/** By these, stages know what concerns them. */
const TELLING_KEYS = 'Rect Dest AF EF OC OCGs StructParent StructParents'.split(' ');
const TELLING_TYPES = words('OCG OCMD Annot Action Filespec');

function hasOnly(dict: PDFDict | undefined, known: ReadonlySet<string>) {
  if (dict) for (const key of storedEntries(dict).keys()) if (!known.has(nameText(key))) return false;
  return true;
}

/** Nothing is said beside what `known` names. */
function saysOnly<Told extends object>(record: Told, known: ReadonlySet<string>) {
  for (const key in record) if (!known.has(key) && !isEmpty(record[key])) return false;
  return true;
}

function isEmpty(value: unknown) {
  if (Array.isArray(value)) return value.length === 0;
  if (value instanceof Map) return value.size === 0;
  return !value || (typeof value === 'object' && Object.keys(value).length === 0);
}

const asksForNothing = (options: BuildOptions) =>
  saysOnly(options, IDLE_OPTIONS) &&
  saysOnly(options.extras ?? {}, IDLE_EXTRAS) &&
  !isProtected(options.extras?.security);

/** Where the file opens; undefined where it doesn't say it, null where it says more. */
function openingPage(doc: PDFDocument) {
  const opening = objectAt(doc.catalog, 'OpenAction');
  if (!opening) return undefined;
  return resolverOf(doc).pageIndexOf(opening instanceof PDFArray ? opening : objectAt(asDict(opening), 'D')) ?? null;
}

/** A jump or a web address, and nothing after it: it can go without a trace. */
function leadsPlainly(dict: PDFDict) {
  const action = dictAt(dict, 'A');
  if (!action) return !entryAt(dict, 'A');
  const kind = nameAt(action, 'S');
  return !entryAt(dict, 'Dest') && (kind === 'GoTo' || kind === 'URI') && hasOnly(action, OF_ACTION);
}

function hasPlainBookmarks(doc: PDFDocument) {
  const nodes = outlineNodes(doc);
  const parents = new Set(nodes.map(node => node.parent));
  return nodes.every(node => {
    const { dict, ref } = node;
    const isHeading = parents.has(node) && !entryAt(dict, 'Dest') && !entryAt(dict, 'A');
    const leadsToPage = () => leadsPlainly(dict) && resolverOf(doc).pageIndexOf(destOf(dict)) !== undefined;
    return ref && hasOnly(dict, OF_BOOKMARK) && (isHeading || leadsToPage());
  });
}

/** Tells whether a record stands for such a page, as it is; undefined where the file or the build asks for more. */
export function plainPagesOf(doc: PDFDocument, options: BuildOptions) {
  const isPlain =
    asksForNothing(options) &&
    hasOnly(doc.catalog, OF_FILE) &&
    hasOnly(dictAt(doc.catalog, 'Names'), words('Dests')) &&
    hasPlainBookmarks(doc);
  const opening = openingPage(doc);
  if (!isPlain || opening === null) return undefined;

  const { context } = doc;
  const lending = borrowingContext(context);
  const known = new Set<PDFRef>();
  /** Whether they and all that they lead to can be lent. */
  function areLent(objects: readonly (PDFObject | undefined)[]) {
    const waiting = [...refsFrom(context, objects, () => true)];
    for (let ref = waiting.pop(); ref; ref = waiting.pop()) {
      if (known.has(ref)) continue;
      if (concernsStages(context.lookup(ref))) return false;
      known.add(ref);
      append(waiting, lentAt(lending, ref)?.refs ?? []);
    }
    return true;
  }

  return (record: PageRef) => {
    const page = doc.getPages()[record.pageIndex];
    // The page at which the file opens takes the long way: its part opens there too.
    if (!page || record.pageIndex === opening || !saysOnly(record, NAMES_PAGE)) return false;
    const { node, ref } = page;
    if (!hasOnly(node, OF_PAGE) || isLostPage(page)) return false;
    const isPlainLink = (entry: PDFObject) => {
      const link = entry instanceof PDFRef ? asDict(context.lookup(entry)) : undefined;
      const isOfPage = [undefined, ref].includes(asRef(entryAt(link, 'P')));
      return link && isOfPage && nameAt(link, 'Subtype') === 'Link' && hasOnly(link, OF_LINK) && leadsPlainly(link);
    };
    const carried = PDFPageLeaf.InheritableEntries.map(key => entryAt(holderOf(node, key), key));
    for (const [key, value] of storedEntries(node)) if (!NOT_CARRIED.has(nameText(key))) carried.push(value);
    return itemsAt(node, 'Annots').every(isPlainLink) && areLent(carried);
  };
}

function concernsStages(object: PDFObject | undefined) {
  if (object instanceof PDFPageLeaf || object instanceof PDFPageTree) return true;
  const dict = dictOf(object);
  if (!dict) return false;
  return (
    TELLING_KEYS.some(key => entryAt(dict, key)) ||
    TELLING_TYPES.has(nameAt(dict, 'Type') ?? '') ||
    ['GoTo', 'JavaScript'].includes(nameAt(dict, 'S') ?? '')
  );
}

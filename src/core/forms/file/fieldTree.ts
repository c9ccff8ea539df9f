// The tree of a form (ISO 32000-1, 12.7.3). A field holds fields, or widgets, or is its own widget. It is read here
// and never through the library's `getForm`, which redraws fields and removes XFA.
import {
  ancestry,
  asDict,
  asName,
  asRef,
  dictAt,
  entryAt,
  inheritedAt,
  itemsAt,
  nameAt,
  objectAt,
  setEntry,
  textAt,
} from '../../pdf/objects';
import {
  PDFArray,
  type PDFContext,
  type PDFDict,
  PDFHexString,
  type PDFObject,
  type PDFRef,
  PDFString,
} from '../../pdf/pdflib';
import { atOnce, type Steps } from '../../pdf/steps';

export interface FieldNode {
  ref: PDFRef;
  dict: PDFDict;
  parent?: FieldNode;
}

export const formOf = ({ catalog }: { catalog: PDFDict }) => dictAt(catalog, 'AcroForm');

/** Comments, tags and actions have a /T too. */
export function isField(dict: PDFDict) {
  if ((nameAt(dict, 'Subtype') ?? 'Widget') !== 'Widget' || entryAt(dict, 'S')) return false;
  const name = objectAt(dict, 'T');
  return nameAt(dict, 'FT') !== undefined || name instanceof PDFString || name instanceof PDFHexString;
}

/** Some writers name the form, the page or anything else as a parent. */
export function parentField(field: PDFDict | undefined): PDFDict | undefined {
  const parent = dictAt(field, 'Parent');
  return parent && isField(parent) ? parent : undefined;
}

/** All fields and widgets from these down, each once and after its parent. One that stands in an array gets a number. */
export const fieldNodes = (context: PDFContext, tops: readonly PDFObject[]): FieldNode[] =>
  atOnce(findNodes(context, tops));

export function* findNodes(context: PDFContext, tops: readonly PDFObject[]): Steps<FieldNode[]> {
  const nodes = new Map<PDFDict, FieldNode>();
  const add = (entry: PDFObject, parent?: FieldNode) => {
    const dict = asDict(context.lookup(entry));
    if (dict && !nodes.has(dict)) nodes.set(dict, { ref: asRef(entry) ?? context.register(dict), dict, parent });
  };
  const namesParent = (entry: PDFObject) => !!parentField(asDict(context.lookup(entry)));
  // Some writers list a field among the top ones, or under a second parent, beside its true place.
  const kidsOf = new Map<PDFDict, ReadonlySet<PDFObject>>();
  function isElsewhere(kid: PDFObject, { dict }: FieldNode) {
    const parent = parentField(asDict(context.lookup(kid)));
    if (!parent || parent === dict) return false;
    const kids = kidsOf.get(parent) ?? new Set(itemsAt(parent, 'Kids'));
    kidsOf.set(parent, kids);
    return kids.has(kid);
  }
  const inTheirPlace: PDFObject[] = [];
  const misplaced: PDFObject[] = [];
  for (const top of tops) {
    (namesParent(top) ? misplaced : inTheirPlace).push(top);
    yield;
  }
  for (const group of [inTheirPlace, misplaced]) {
    for (const top of group) add(top);
    for (const node of nodes.values()) {
      yield;
      for (const kid of itemsAt(node.dict, 'Kids')) {
        if (!isElsewhere(kid, node)) add(kid, node);
        yield;
      }
    }
  }
  return [...nodes.values()];
}

/** A widget that doesn't name its field would lose it. One that repeats the field's name would get it twice. */
export function nameParents(nodes: readonly FieldNode[]) {
  for (const { dict, parent } of nodes) {
    const repeatsName = textAt(dict, 'T') !== undefined && textAt(dict, 'T') === textAt(parent?.dict, 'T');
    if (parent && !repeatsName && !dictAt(dict, 'Parent')) setEntry(dict, 'Parent', parent.ref);
  }
}

/** Whether it holds fields rather than widgets. */
export function isGroup(field: PDFDict) {
  const kids = objectAt(field, 'Kids');
  if (!(kids instanceof PDFArray)) return !!entryAt(asDict(kids), 'T');
  // Mostly the first one tells, and a group may have thousands.
  for (let at = 0; at < kids.size(); at++) if (entryAt(asDict(kids.lookup(at)), 'T')) return true;
  return false;
}

/** The fields among them that have a value of their own. */
export function terminals(nodes: readonly FieldNode[]): FieldNode[] {
  // A field may have a widget on each of thousands of pages.
  const groups = new Set(nodes.flatMap(({ dict }) => (isGroup(dict) ? [dict] : [])));
  return nodes.filter(({ dict, parent }) => !groups.has(dict) && (!parent || groups.has(parent.dict)));
}

export const fullName = (field: PDFDict) =>
  ancestry(field)
    .flatMap(node => textAt(node, 'T') ?? [])
    .reverse()
    .join('.');

export const isSignature = (field: PDFDict) => asName(inheritedAt(field, 'FT')) === 'Sig';

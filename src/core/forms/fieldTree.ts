// The tree of a form (ISO 32000-1, 12.7.3). A field holds fields, or widgets, or is its own widget. It is read here
// and never through the library's `getForm`, which redraws fields and removes XFA.
import {
  ancestry,
  asDict,
  asName,
  asRef,
  dictAt,
  dictsAt,
  entryAt,
  inheritedAt,
  itemsAt,
  textAt,
} from '../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../pdf/pdflib';

export interface FieldNode {
  ref: PDFRef;
  dict: PDFDict;
  parent?: FieldNode;
}

export const formOf = ({ catalog }: { catalog: PDFDict }) => dictAt(catalog, 'AcroForm');

/** All fields and widgets from these down, each once and after its parent. One that stands in an array gets a number. */
export function fieldNodes(context: PDFContext, tops: readonly PDFObject[]): FieldNode[] {
  const nodes = new Map<PDFDict, FieldNode>();
  const add = (entry: PDFObject, parent?: FieldNode) => {
    const dict = asDict(context.lookup(entry));
    if (dict && !nodes.has(dict)) nodes.set(dict, { ref: asRef(entry) ?? context.register(dict), dict, parent });
  };
  for (const top of tops) add(top);
  for (const node of nodes.values()) for (const kid of itemsAt(node.dict, 'Kids')) add(kid, node);
  return [...nodes.values()];
}

/** Whether it holds fields rather than widgets. */
export const isGroup = (field: PDFDict) => dictsAt(field, 'Kids').some(kid => entryAt(kid, 'T'));

/** Whether it is a field that has a value of its own. */
export const isTerminal = ({ dict, parent }: FieldNode) => !isGroup(dict) && (!parent || isGroup(parent.dict));

export const fullName = (field: PDFDict) =>
  ancestry(field)
    .flatMap(node => textAt(node, 'T') ?? [])
    .reverse()
    .join('.');

export const isSignature = (field: PDFDict) => asName(inheritedAt(field, 'FT')) === 'Sig';

/** Fields that are no signatures, and signatures that were really made. */
export function countFields(doc: { catalog: PDFDict }) {
  const fields = fieldNodes(doc.catalog.context, itemsAt(formOf(doc), 'Fields')).filter(isTerminal);
  const signatures = fields.filter(({ dict }) => isSignature(dict));
  return {
    fieldCount: fields.length - signatures.length,
    signatureCount: signatures.filter(({ dict }) => inheritedAt(dict, 'V')).length,
  };
}

// The linked items of /Outlines (ISO 32000-1, 12.3.3), as one list: they may be too many and too deep for recursion.
import { asDict, asRef, deleteEntries, dictAt, entryAt, numberAt, setEntries, setEntry } from '../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../pdf/pdflib';
import { atOnce, type Steps } from '../pdf/steps';

export interface OutlineNode {
  dict: PDFDict;
  /** None for an item that is no object of its own yet. */
  ref?: PDFRef;
  parent?: OutlineNode;
  open: boolean;
}

/** In the order in which they are shown. An item that is met again ends its list. */
export const outlineNodes = (doc: { catalog: PDFDict }) => atOnce(outlineNodeSteps(doc));

export function* outlineNodeSteps({ catalog }: { catalog: PDFDict }): Steps<OutlineNode[]> {
  const nodes = new Map<PDFDict, OutlineNode>();
  const waiting: [entry: PDFObject | undefined, parent?: OutlineNode][] = [
    [entryAt(dictAt(catalog, 'Outlines'), 'First')],
  ];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [entry, parent] = next;
    const dict = asDict(catalog.context.lookup(entry));
    if (!dict || nodes.has(dict)) continue;
    const node = { dict, ref: asRef(entry), parent, open: (numberAt(dict, 'Count') ?? 0) > 0 };
    nodes.set(dict, node);
    waiting.push([entryAt(dict, 'Next'), parent], [entryAt(dict, 'First'), node]);
    yield;
  }
  return [...nodes.values()];
}

/** Links the items, given in the order in which they are shown, as the document's outline. Gives its head. */
export function writeOutlineTree(
  { catalog, context }: { catalog: PDFDict; context: PDFContext },
  nodes: readonly OutlineNode[],
  ref?: PDFRef,
): PDFDict {
  const root: OutlineNode = { dict: context.obj({ Type: 'Outlines' }), ref, open: true };
  for (const node of [root, ...nodes]) {
    node.ref ??= context.register(node.dict);
    deleteEntries(node.dict, 'First', 'Last', 'Prev', 'Next', 'Count');
  }

  // From the end, so that the items below one are counted before it is.
  const levels = new Map<OutlineNode, { first: OutlineNode; visible: number }>();
  for (const node of nodes.toReversed()) {
    const parent = node.parent ?? root;
    const { first: next, visible = 0 } = levels.get(parent) ?? {};
    const level = { first: node, visible: visible + 1 + ((node.open && levels.get(node)?.visible) || 0) };
    levels.set(parent, level);
    setEntries(node.dict, { Parent: parent.ref, Next: next?.ref });
    setEntry(next ? next.dict : parent.dict, next ? 'Prev' : 'Last', node.ref);
    setEntries(parent.dict, { First: node.ref, Count: parent.open ? level.visible : -level.visible });
  }
  setEntry(catalog, 'Outlines', nodes.length ? root.ref : undefined);
  return root.dict;
}

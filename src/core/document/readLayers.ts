import { compact } from '../../shared/compact';
import { asDict, asText, dictAt, entryAt, itemsAt, nameAt, objectAt, objectId } from '../pdf/objects';
import { PDFArray, type PDFDict, type PDFObject, PDFRef } from '../pdf/pdflib';
import { type LayerFacts, type LayerOrderItem, USAGES, type Usage, usageEvent } from './layer';

const MAX_ORDER_DEPTH = 10;

type Holder = { catalog: PDFDict };

export const layerKey = objectId;

export const layerProperties = ({ catalog }: Holder) => dictAt(catalog, 'OCProperties');

/** The references in a list that lead to a dictionary. */
export const groupsAt = (dict: PDFDict | undefined, key: string) =>
  itemsAt(dict, key).filter(
    (entry): entry is PDFRef => entry instanceof PDFRef && !!asDict(dict?.context.lookup(entry)),
  );

/** Tells whether a configuration shows a group. */
export function shownBy(configuration: PDFDict | undefined): (group: PDFRef) => boolean {
  const [on, off] = [new Set(itemsAt(configuration, 'ON')), new Set(itemsAt(configuration, 'OFF'))];
  return group => !off.has(group) && (nameAt(configuration, 'BaseState') !== 'OFF' || on.has(group));
}

/** The editor's own page layer and its watermark are no layers of the file. */
export const isOwnGroup = (group: PDFDict) => !!(entryAt(group, 'OPdfLayer') ?? entryAt(group, CONDITIONAL_KEY));

/** On the group of a watermark that only the screen or paper shows. */
export const CONDITIONAL_KEY = 'OPdfWmOC';

const groupsWith = (key: string) => (doc: Holder) =>
  groupsAt(layerProperties(doc), 'OCGs').filter(ref => entryAt(asDict(doc.catalog.context.lookup(ref)), key));

/** The layers that hold what the editor has added to the pages. */
export const editorGroups = groupsWith('OPdfLayer');
export const conditionalGroups = groupsWith(CONDITIONAL_KEY);

/** All others. */
export const layersOfFiles = (doc: Holder) =>
  groupsAt(layerProperties(doc), 'OCGs').filter(ref => !isOwnGroup(doc.catalog.context.lookup(ref) as PDFDict));

export function readLayerFacts(doc: Holder): LayerFacts {
  const properties = layerProperties(doc);
  const isShown = shownBy(dictAt(properties, 'D'));
  const locked = new Set(itemsAt(dictAt(properties, 'D'), 'Locked'));
  const facts: LayerFacts = new Map();
  for (const ref of layersOfFiles(doc)) {
    const group = doc.catalog.context.lookup(ref) as PDFDict;
    const usages = Object.fromEntries(USAGES.map(usage => [usage, usageState(group, usage)]));
    facts.set(layerKey(ref), compact({ initial: isShown(ref), locked: locked.has(ref), ...usages }));
  }
  return facts;
}

export function usageState(group: PDFDict, usage: Usage) {
  const state = nameAt(dictAt(dictAt(group, 'Usage'), usageEvent(usage)), `${usageEvent(usage)}State`);
  return state === 'ON' || state === 'OFF' ? state : undefined;
}

/** The tree for the panel; null when the file gives none. In /Order, an array after a layer holds its children. */
export function readLayerOrder(doc: Holder): LayerOrderItem[] | null {
  const { context } = doc.catalog;
  const seen = new Set<PDFArray>();

  function read(entries: readonly PDFObject[], depth: number): LayerOrderItem[] {
    let items: LayerOrderItem[] = [];
    for (const [index, entry] of entries.entries()) {
      const object = context.lookup(entry);
      if (entry instanceof PDFRef && asDict(object)) items.push({ kind: 'layer', key: layerKey(entry), children: [] });
      if (!(object instanceof PDFArray) || seen.has(object) || depth >= MAX_ORDER_DEPTH) continue;
      seen.add(object);
      const [name, children, last] = [asText(object.lookup(0)), read(object.asArray(), depth + 1), items.at(-1)];
      if (name !== undefined) items.push({ kind: 'label', name, children });
      else if (last?.kind === 'layer' && asDict(context.lookup(entries[index - 1]))) last.children = children;
      else items = items.concat(children);
    }
    return items;
  }
  const order = objectAt(dictAt(layerProperties(doc), 'D'), 'Order');
  return order instanceof PDFArray ? read(order.asArray(), 0) : null;
}

// Layers that a document gets while it is built, in the lists that tell readers of them (ISO 32000-1, 8.11.4).

import { isOwnGroup, layerKey } from '../document/readLayers';
import { asDict, asText, ensureDict, entryAt, itemsAt, nameAt, objectAt, setEntry } from '../pdf/objects';
import { PDFArray, type PDFContext, type PDFDict, type PDFDocument, type PDFObject, type PDFRef } from '../pdf/pdflib';
import { hexText } from '../pdf/textString';
import { showLayers } from './writeSourceLayers';

const MAX_DEPTH = 32;

/**
 * The new layer is shown, and stands under the others, or at the end of those under the label. `toCome` are declared
 * later.
 */
export function declareLayer(doc: PDFDocument, layer: PDFRef, label = '', toCome: readonly PDFRef[] = []) {
  const { configuration, all } = list(doc, [layer], toCome);
  const order = itemsAt(configuration, 'Order');
  const others = order.length ? order : all.slice(0, -1);
  const labelled = label
    ? others.map(entry => doc.context.lookup(entry)).find(item => labelOf(item) === label)
    : undefined;
  if (labelled) (labelled as PDFArray).push(layer);
  setEntry(configuration, 'Order', labelled ? order : [...others, label ? [hexText(label), layer] : layer]);
  showLayers(doc, new Map([[layerKey(layer), true]]));
}

/** The layers stand under their parent. */
export function declareChildren(doc: PDFDocument, parent: PDFRef, layers: ReadonlyMap<PDFRef, boolean>) {
  const children = [...layers.keys()];
  const { configuration } = list(doc, children);
  const order = objectAt(configuration, 'Order');
  if (!(order instanceof PDFArray && placeUnder(doc.context, order, parent, children)))
    setEntry(configuration, 'Order', [...itemsAt(configuration, 'Order'), ...children]);
  showLayers(doc, new Map(Array.from(layers, ([layer, isShown]) => [layerKey(layer), isShown])));
}

const labelOf = (item: PDFObject | undefined) => (item instanceof PDFArray ? asText(item.lookup(0)) : undefined);

/** In /Order, an array after a layer holds its children. */
function placeUnder(
  context: PDFContext,
  order: PDFArray,
  parent: PDFRef,
  children: readonly PDFRef[],
  depth = 0,
): boolean {
  const items = order.asArray();
  const at = items.indexOf(parent);
  if (at < 0) {
    const inner = items.map((_, index) => order.lookup(index)).filter(item => item instanceof PDFArray);
    return depth < MAX_DEPTH && inner.some(item => placeUnder(context, item, parent, children, depth + 1));
  }
  const next = items[at + 1] && order.lookup(at + 1);
  if (next instanceof PDFArray && labelOf(next) === undefined) for (const child of children) next.push(child);
  else order.insert(at + 1, context.obj([...children]));
  return true;
}

function list({ context, catalog }: PDFDocument, layers: readonly PDFRef[], toCome: readonly PDFRef[] = []) {
  const properties = ensureDict(catalog, 'OCProperties');
  const others = itemsAt(properties, 'OCGs');
  const added = layers.filter(layer => !others.includes(layer));
  // As long as a document lists no layer, readers show what is in those that it has.
  const before = others.length ? others : layersIn(context).filter(layer => ![...added, ...toCome].includes(layer));
  const all = [...before, ...added];
  setEntry(properties, 'OCGs', all);
  const configuration = ensureDict(properties, 'D');
  if (!entryAt(configuration, 'Name')) setEntry(configuration, 'Name', hexText('Calques'));
  return { configuration, all };
}

const layersIn = (context: PDFContext): PDFRef[] =>
  context
    .enumerateIndirectObjects()
    .flatMap(([ref, object]) =>
      nameAt(asDict(object), 'Type') === 'OCG' && !isOwnGroup(object as PDFDict) ? ref : [],
    );

import type { LayerOrderItem } from '../src/core/document/layer';
import { readLayerFacts, readLayerOrder } from '../src/core/document/readLayers';
import { textAt } from '../src/core/pdf/objects';
import { type PDFDict, type PDFDocument, PDFRef } from '../src/core/pdf/pdflib';
import { opened } from './built';

const nameOf = (doc: PDFDocument, key: string) =>
  textAt(doc.context.lookup(PDFRef.of(Number.parseInt(key, 10))) as PDFDict, 'Name');

/** The layers of a file as the panel lists them, and what it says of each. */
export async function layersOf(bytes: Uint8Array) {
  const { doc } = await opened(bytes);
  const tree = (items: LayerOrderItem[]): string =>
    items
      .map(
        item =>
          (item.kind === 'label' ? item.name : nameOf(doc, item.key)) +
          (item.children.length ? `(${tree(item.children)})` : ''),
      )
      .join(' ');
  const facts = Array.from(readLayerFacts(doc), ([key, facts]) => [nameOf(doc, key), facts] as const);
  return {
    order: tree(readLayerOrder(doc) ?? []),
    shown: facts.filter(([, { initial }]) => initial).map(([name]) => name),
    facts,
  };
}

import { isRecord, parseJson } from '../../shared/json';
import { isLayerStream } from '../content/pageContent';
import { asDict, asRef, asStream, dictAt, entriesOf, entryAt, inheritedAt, objectId, textAt } from '../pdf/objects';
import type { PDFDict, PDFPage } from '../pdf/pdflib';
import type { AddedObject } from './addedObject';

interface OwnLayer {
  objects: AddedObject[];
  layerIds: string[];
}

/**
 * Gives a reader for the pages of one file: the objects that the editor has added to a page, from their private copy,
 * and the ids of its own layers there. Thousands of pages may share one list of all their images, which is read once.
 */
export function ownLayerReader(): (page: PDFPage) => OwnLayer {
  const known = new Map<PDFDict | undefined, OwnLayer>();
  return ({ node }) => {
    const resources = asDict(inheritedAt(node, 'Resources'));
    const layer = known.get(resources) ?? readOwnLayer(resources);
    known.set(resources, layer);
    return layer;
  };
}

function readOwnLayer(resources: PDFDict | undefined): OwnLayer {
  const lists = entriesOf(dictAt(resources, 'XObject')).map(([, value]) => {
    const form = asStream(value);
    return form && isLayerStream(form) && parseJson(textAt(form.dict, 'OPdfData'));
  });
  const layerIds = (dictAt(resources, 'Properties')?.values() ?? []).flatMap(entry => {
    const ref = asRef(entry);
    return ref && entryAt(asDict(resources?.context.lookup(ref)), 'OPdfLayer') ? objectId(ref) : [];
  });
  return { objects: lists.findLast(areObjects) ?? [], layerIds };
}

const areObjects = (list: unknown): list is AddedObject[] =>
  Array.isArray(list) &&
  list.length > 0 &&
  list.every(item => isRecord(item) && typeof item.id === 'string' && /^(text|image|shape)$/.test(`${item.kind}`));

import { isRecord, parseJson } from '../../shared/json';
import { isLayerStream } from '../content/pageContent';
import { asDict, asRef, asStream, dictAt, entriesOf, entryAt, inheritedAt, objectId, textAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import type { AddedObject } from './addedObject';

/** The objects that the editor has added to a page, from their private copy, and the ids of its own layers there. */
export function readOwnLayer({ node }: PDFPage): { objects: AddedObject[]; layerIds: string[] } {
  const resources = asDict(inheritedAt(node, 'Resources'));
  const lists = entriesOf(dictAt(resources, 'XObject')).map(([, value]) => {
    const form = asStream(value);
    return form && isLayerStream(form) && parseJson(textAt(form.dict, 'OPdfData'));
  });
  const layerIds = (dictAt(resources, 'Properties')?.values() ?? []).flatMap(entry => {
    const ref = asRef(entry);
    return ref && entryAt(asDict(node.context.lookup(ref)), 'OPdfLayer') ? objectId(ref) : [];
  });
  return { objects: lists.findLast(areObjects) ?? [], layerIds };
}

const areObjects = (list: unknown): list is AddedObject[] =>
  Array.isArray(list) &&
  list.length > 0 &&
  list.every(item => isRecord(item) && typeof item.id === 'string' && /^(text|image|shape)$/.test(`${item.kind}`));

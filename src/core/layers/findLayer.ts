import { heirOf } from '../document/layer';
import { groupsAt, isOwnGroup, layerKey, layerProperties } from '../document/readLayers';
import { asDict, textAt } from '../pdf/objects';
import type { PDFRef } from '../pdf/pdflib';
import type { LayerSource } from './writeSourceLayers';

/** The copy of the first layer that will have this name once the edits are written. */
export function findLayer(sources: readonly LayerSource[], name: string): PDFRef | undefined {
  for (const { copy, edits = {} } of sources) {
    for (const ref of groupsAt(layerProperties(copy.source), 'OCGs')) {
      const [group, key] = [asDict(copy.source.context.lookup(ref)), layerKey(ref)];
      const isLeft = group && !isOwnGroup(group) && heirOf(key, edits) === key && edits[key]?.flatten === undefined;
      if (isLeft && (edits[key]?.name?.trim() || textAt(group, 'Name')) === name) {
        const copied = copy.copyOf(ref);
        if (copied && copied !== copy.gone) return copied;
      }
    }
  }
  return undefined;
}

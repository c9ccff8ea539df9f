/*
 * Lists the names of the document's layers, with pending edits taken into account, and computes
 * them again only when the sections or the edits change.
 */
import { useMemo } from 'react';
import { documentState } from '../../../state/document/document';
import { useSlice } from '../../../window/hooks';
import { shownRows } from '../../layers/layerRows';
import { useLayerSections } from '../../layers/layerSections';

/** Of the document's own layers, each once, as the next save will call them. */
export function useLayerNames(): readonly string[] {
  const sections = useLayerSections();
  const allEdits = useSlice(documentState, ({ extras }) => extras.layerEdits);
  return useMemo(() => {
    const names = (sections ?? []).flatMap(({ source, rows }) => {
      const edits = allEdits?.[source.id] ?? {};
      // A row without an id gives no name. The edited name wins over the stored one, so two layers
      // renamed alike end up as one entry of the Set.
      return shownRows(rows, edits).flatMap(({ id, name }) => (id ? [edits[id]?.name ?? name] : []));
    });
    return [...new Set(names)];
  }, [sections, allEdits]);
}

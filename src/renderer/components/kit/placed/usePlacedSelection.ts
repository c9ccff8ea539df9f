import { useMemo } from 'react';
import { type PlacedKind, placedOn, selection, selectPlaced } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';

/** What is selected of one kind on a page: as it is drawn, and for `PlacedThings`. */
export function usePlacedSelection(kind: PlacedKind, pageId: string) {
  const app = useAppWindow();
  const chosen = useSlice(selection, placedOn(kind, pageId));
  const isChosen: ReadonlySet<string> = useMemo(() => new Set(chosen), [chosen]);
  const selected = () => placedOn(kind, pageId)(app.get(selection));
  const select = (ids: readonly string[]) => selectPlaced(app, kind, pageId, ids);
  return { chosen, isChosen, selecting: { selected, select } };
}

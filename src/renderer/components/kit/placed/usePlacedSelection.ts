import { useEffect, useMemo, useRef } from 'react';
import { type PlacedKind, placedOn, selection, selectPlaced } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { focusedElement, takesKeys } from '../keys/focus';
import { focusThing } from './placedEvents';

/** What is selected of one kind on a page: as it is drawn, and for `PlacedThings`. `layer` is the element that holds them. */
export function usePlacedSelection(kind: PlacedKind, pageId: string) {
  const app = useAppWindow();
  const chosen = useSlice(selection, placedOn(kind, pageId));
  const isChosen: ReadonlySet<string> = useMemo(() => new Set(chosen), [chosen]);
  const selected = () => placedOn(kind, pageId)(app.get(selection));
  const select = (ids: readonly string[]) => selectPlaced(app, kind, pageId, ids);
  const layer = useRef<HTMLDivElement>(null);
  const [first] = chosen;
  // The keys act at once on what has just been typed or pasted, as after a click.
  useEffect(() => {
    const focused = focusedElement();
    if (!first || layer.current?.contains(focused)) return;
    if (focused && (!focused.closest('.viewer') || takesKeys(focused))) return;
    focusThing(layer.current?.querySelector<HTMLElement>(`[data-key="${CSS.escape(first)}"]`));
  }, [first]);
  return { chosen, isChosen, layer, selecting: { selected, select } };
}

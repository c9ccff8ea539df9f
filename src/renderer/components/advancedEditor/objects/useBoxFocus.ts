import { useEffect, useRef } from 'react';
import { focusedElement, takesKeys } from '../../kit/keys/focus';
import { focusThing } from '../../kit/placed/placedEvents';

/** The keys act at once on a box that has just been added, as after a click. */
export function useBoxFocus(chosen: string | null) {
  const layer = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const focused = focusedElement();
    if (!chosen || layer.current?.contains(focused)) return;
    // Whoever came by keyboard may want to choose again.
    if (focused && (!focused.closest('.viewer') || takesKeys(focused))) return;
    focusThing(layer.current?.querySelector<HTMLElement>(`[data-key="${CSS.escape(chosen)}"]`));
  }, [chosen]);
  return layer;
}

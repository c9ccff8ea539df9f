import { useEffect, useRef } from 'react';
import { focusedElement, takesKeys } from '../../kit/focus';
import { focusThing } from '../../kit/placed/placedEvents';

/** The keys act at once on a box that has just been added, as after a click. */
export function useBoxFocus(chosen: string | null) {
  const layer = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const focused = focusedElement();
    if (!chosen || layer.current?.contains(focused)) return;
    if (focused && takesKeys(focused)) return;
    focusThing(layer.current?.querySelector<HTMLElement>(`[data-key="${CSS.escape(chosen)}"]`));
  }, [chosen]);
  return layer;
}

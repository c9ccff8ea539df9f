import { useEffectEvent, useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';

/**
 * Measures after each drawing, and when one of the elements changes its size. What `measure` sets is drawn before the
 * screen shows anything; it must come to rest.
 */
export function useMeasure(elements: () => readonly (Element | null | undefined)[], measure: () => void) {
  const again = useEffectEvent(measure);
  useLayoutEffect(() => {
    measure();
    const sizes = new ResizeObserver(() => flushSync(() => again()));
    for (const element of elements()) if (element) sizes.observe(element);
    return () => sizes.disconnect();
  });
}

import type { Desktop } from '../bridge/contract';

/** For notes and reports: without the core they go nowhere, and none of them ever disturbs the page. */
export function tellCore(tell: (desktop: Desktop) => void) {
  try {
    if (window.desktop) tell(window.desktop);
  } catch {
    // The page goes on.
  }
}

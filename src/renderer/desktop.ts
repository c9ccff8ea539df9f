import type { Desktop } from '../bridge/contract';

declare global {
  interface Window {
    /** The page's only road to the core. Absent in a page opened outside the program. */
    readonly desktop?: Desktop;
  }
}

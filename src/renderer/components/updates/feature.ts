/*
 * Starts the watch for updates a while after the start, from a module loaded only then; the
 * function returned ends both the wait and the watch.
 */
import type { Feature } from '../../window/feature';

/** In ms. The document comes first. */
const FIRST_LOOK = 3000;

export const updatesFeature: Feature = {
  start(app) {
    if (!app.platform.updates) return undefined;
    const leaving = new AbortController();
    // If `leaving` aborts while the module loads, `watchUpdates` returns at once.
    const load = async () => (await import('./watchUpdates')).watchUpdates(app, leaving.signal);
    const timer = setTimeout(load, FIRST_LOOK);
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  },
};

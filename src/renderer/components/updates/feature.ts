import type { Feature } from '../../window/feature';

/** In ms. The document comes first. */
const FIRST_LOOK = 3000;

export const updatesFeature: Feature = {
  start(app) {
    if (!app.platform.updates) return () => {};
    const load = async () => (await import('./watchUpdates')).watchUpdates(app);
    const timer = setTimeout(load, FIRST_LOOK);
    return () => clearTimeout(timer);
  },
};

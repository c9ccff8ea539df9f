import type { Feature } from '../../window/feature';

/** In ms. The document comes first. */
const FIRST_LOOK = 3000;

export const updatesFeature: Feature = {
  start({ platform }) {
    if (!platform.updates) return () => {};
    const load = async () => (await import('./watchUpdates')).watchUpdates(platform);
    const timer = setTimeout(load, FIRST_LOOK);
    return () => clearTimeout(timer);
  },
};

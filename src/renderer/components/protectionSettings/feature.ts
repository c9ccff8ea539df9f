/*
 * Offers the options section and, 20 seconds after the start, begins to watch the settings server;
 * the code for either is imported only when it is needed.
 */
import type { Feature } from '../../window/feature';

/** In ms. The document comes first. */
const FIRST_LOOK = 20_000;

export const protectionSettingsFeature: Feature = {
  options: { protection: async () => (await import('./ProtectionOptions')).ProtectionOptions },
  start(app) {
    const leaving = new AbortController();
    const load = async () => (await import('./watchServer')).watchServer(app, leaving.signal);
    const timer = setTimeout(load, FIRST_LOOK);
    return () => {
      clearTimeout(timer);
      // Clearing the timer can't stop an import that is already running; the signal tells
      // watchServer instead.
      leaving.abort();
    };
  },
};

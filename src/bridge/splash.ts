import { event, given } from './member';

/** Between the core and the splash page; no part of `desktop`. */
export const splashMembers = {
  /** from 0 to 1, label */
  onProgress: event(given<number>(), given<string>()),
};

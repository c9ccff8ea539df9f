import { event, given, request } from './member';

export const recentFileMembers = {
  /** → list and whether one was ever stored */
  recentsGet: request().answers<unknown>(),
  /** list → list kept */
  recentsSeed: request(given()).answers<unknown>(),
  /** change, limit → new list */
  recentsChange: request(given(), given()).answers<unknown>(),
  /** list */
  onRecentsChange: event(given()),
};

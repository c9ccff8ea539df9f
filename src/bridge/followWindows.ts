import { event, given, message, request } from './member';

export const followWindowMembers = {
  followOpen: message(),
  /** tab id of the follow window */
  onFollowRequest: event(given()),
  onFollowEnd: event(),
  /** follow tab id or null, state */
  followSend: message(given(), given()),
  /** → the follow window number (2 and up), or null */
  followStart: request().answers<unknown>(),
  /** state */
  onFollowState: event(given()),
  followShowOrigin: message(),
  followClose: message(),
  followRelease: message(),
};

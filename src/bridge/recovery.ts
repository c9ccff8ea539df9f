import { given, request } from './member';

export const recoveryMembers = {
  /** key, description, bytes → nothing */
  recoveryWrite: request(given(), given(), given()).answers<void>(),
  /** key → nothing */
  recoveryClear: request(given()).answers<void>(),
  /** → copies to offer */
  recoveryList: request().answers<unknown>(),
  /** key → the copy */
  recoveryRead: request(given()).answers<unknown>(),
  /** key → true when this tab now holds the copy */
  recoveryAdopt: request(given()).answers<unknown>(),
  /** key → nothing */
  recoveryDiscard: request(given()).answers<void>(),
};

import { flag, given, request } from './member';

export const savingMembers = {
  /** absolute path, size in bytes, PDF flag → token */
  saveBegin: request(given(), given(), flag).answers<unknown>(),
  /** token, bytes → nothing */
  saveChunk: request(given(), given()).answers<void>(),
  /** token → `SaveOutcome` */
  saveCommit: request(given()).answers<unknown>(),
  /** token → nothing */
  saveAbort: request(given()).answers<void>(),
};

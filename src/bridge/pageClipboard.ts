import { flag, given, request } from './member';

export const pageClipboardMembers = {
  /** token, PDF bytes → nothing */
  pageClipPut: request(given(), given()).answers<void>(),
  /** token → bytes, or null after 20 s */
  pageClipGet: request(given()).answers<unknown>(),
  /** token, moved → nothing */
  pageClipDone: request(given(), flag).answers<void>(),
  /** token → "move", "copy", or null after 60 s */
  pageClipOutcome: request(given()).answers<unknown>(),
};

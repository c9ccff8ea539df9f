import type { SaveOutcome } from '../core/saving/saveFailure';
import { flag, given, request } from './member';

/** A document crosses in pieces, each sent once the core has taken the one before. */
export const savingMembers = {
  /** absolute path, size in bytes, whether the content is a PDF → token */
  saveBegin: request(given<string>(), given<number>(), flag).answers<string>(),
  /** token, bytes */
  saveChunk: request(given<string>(), given<Uint8Array>()).answers<void>(),
  /** token; only now is anything written */
  saveCommit: request(given<string>()).answers<SaveOutcome>(),
  /** token */
  saveAbort: request(given<string>()).answers<void>(),
};

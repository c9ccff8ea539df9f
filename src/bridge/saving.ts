import type { FileVersion, StoredBytes } from '../core/saving/fileVersion';
import type { SaveOutcome } from '../core/saving/saveFailure';
import { compact } from '../shared/compact';
import { type Argument, flag, given, number, optional, path, request, text } from './member';

const version: Argument<FileVersion> = value => {
  const { device, size, stamp, checksum }: Partial<FileVersion> = Object(value);
  return compact({
    device: text()(device),
    size: size === null ? null : number(size),
    stamp: optional(text())(stamp),
    checksum: optional(number)(checksum),
  });
};

export const storedBytes: Argument<StoredBytes> = value => {
  const { location, version: state, length }: Partial<StoredBytes> = Object(value);
  return { location: path(location), version: version(state), length: number(length) };
};

/** A document crosses in pieces, each sent once the core has taken the one before. */
export const savingMembers = {
  /** What is at a path where a file may be saved. */
  fileVersion: request(path).answers<FileVersion>(),
  /** Whether somebody else has written the file since it was in this state. */
  hasChanged: request(path, version).answers<boolean>(),
  /** absolute path, size in bytes, whether the content is a PDF, the only state of the file that may be replaced → token */
  saveBegin: request(given<string>(), given<number>(), flag, optional(version)).answers<string>(),
  /** token, bytes */
  saveChunk: request(given<string>(), given<Uint8Array>()).answers<void>(),
  /** Saves bytes that the core reads itself; false when it can't, and they have to be sent. */
  saveStored: request(given<string>(), storedBytes).answers<boolean>(),
  /** token; only now is anything written */
  saveCommit: request(given<string>()).answers<SaveOutcome>(),
  /** token */
  saveAbort: request(given<string>()).answers<void>(),
};

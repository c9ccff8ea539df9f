import { writeFailureText } from '../../core/saving/saveFailure';
import { describeError } from '../../shared/describeError';
import { type Chunks, type WriteOptions, type WriteReport, writeSafely } from './safeWrite';
import { WriteError } from './writeError';

/** For a file of the user: what is temporary and what is copied stands in the profile. */
export function documentWriteOptions(path: string): WriteOptions {
  return { pdf: /\.pdf$/i.test(path) };
}

/** Writes a file of the user, after any other write of the same file, and notes it in the journal. */
export function writeDocument(
  path: string,
  chunks: Chunks,
  options: WriteOptions = documentWriteOptions(path),
): Promise<WriteReport> {
  return writeSafely(path, chunks, options);
}

/** What a failed write is called in a message of the core. */
export const writeErrorMessage = (error: unknown, path: string): string =>
  error instanceof WriteError
    ? writeFailureText({ cause: error.reason, path, ...(error.backup && { backup: error.backup }) })
    : describeError(error).message;

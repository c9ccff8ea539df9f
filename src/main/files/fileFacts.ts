import { stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import { inTime } from './inTime';

/**
 * Fails as for a missing file when this system takes the path for a relative one. Pages and PDFs bring Windows paths to
 * every system, and "C:\plan.pdf" names a file of the working folder on Linux.
 */
export async function statHere(path: string) {
  if (isAbsolute(path)) return stat(path);
  throw Object.assign(new Error(`ENOENT: no such file or directory, '${path}'`), { code: 'ENOENT' });
}

export const fileFacts = (path: string): Promise<FileFacts | null> =>
  statHere(path).then(
    found => (found.isFile() ? { size: found.size, modified: found.mtimeMs } : null),
    () => null,
  );

/** In ms. Whoever wants to open the file learns there that its server doesn't answer. */
const LONGEST_SEARCH = 3000;

/** A file that can't be reached for another reason is not counted as gone. */
export const isMissing = (path: string): Promise<boolean> =>
  inTime(statHere(path), LONGEST_SEARCH).then(
    () => false,
    ({ code }: NodeJS.ErrnoException) => code === 'ENOENT' || code === 'ENOTDIR',
  );

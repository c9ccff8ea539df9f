import { stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FileFacts } from '../../bridge/files';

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

/** A file that can't be reached for another reason is not counted as gone. */
export const isMissing = (path: string): Promise<boolean> =>
  statHere(path).then(
    () => false,
    ({ code }: NodeJS.ErrnoException) => code === 'ENOENT' || code === 'ENOTDIR',
  );

import { stat } from 'node:fs/promises';
import type { FileFacts } from '../../bridge/files';
import { absoluteHere } from './absoluteHere';

export const statHere = async (path: string) => stat(absoluteHere(path));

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

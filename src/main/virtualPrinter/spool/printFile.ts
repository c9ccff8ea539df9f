// Any user of the computer may leave something in the printer's folder: only plain files pass for prints. A link would lead to
// a file of the one who takes it, and a pipe would hold up whoever opens it.
import { constants } from 'node:fs';
import { type FileHandle, lstat, open } from 'node:fs/promises';
import type { FileFacts } from '../../../bridge/files';
import { codedError } from '../../saving/writeError';

export const printFacts = (path: string): Promise<FileFacts | null> =>
  lstat(path).then(
    found => (found.isFile() ? { size: found.size, modified: found.mtimeMs } : null),
    () => null,
  );

/** To read it. It may have become another thing since it was looked at. */
export async function openPrint(path: string): Promise<FileHandle> {
  // Windows has neither.
  const { O_NOFOLLOW = 0, O_NONBLOCK = 0 } = constants;
  const file = await open(path, constants.O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw codedError('EINVAL', 'not a file');
}

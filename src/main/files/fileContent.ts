import { open } from 'node:fs/promises';
import type { Unread } from '../../bridge/files';
import type { LeanFile } from '../../bridge/leanFile';
import { statHere } from './fileFacts';
import { readWithoutPictures } from './readWithoutPictures';

const REASONS: Readonly<Record<string, Unread>> = {
  ENOENT: 'gone',
  ENOTDIR: 'gone',
  EBUSY: 'locked',
  EPERM: 'locked',
  EACCES: 'locked',
};

/** A page that reads the file needs an array of its whole length. */
const MOST_BYTES = 2 ** 31;

/** Never fails. A device or a pipe, which may never end, is not read. */
export async function fileContent(path: string): Promise<LeanFile | Unread> {
  try {
    const found = await statHere(path);
    if (!found.isFile() || found.size > MOST_BYTES) return 'broken';
    const file = await open(path);
    try {
      return await readWithoutPictures(file, found.size);
    } finally {
      await file.close();
    }
  } catch (error) {
    return REASONS[(error as NodeJS.ErrnoException).code ?? ''] ?? 'broken';
  }
}

import { readFile } from 'node:fs/promises';
import type { Unread } from '../../bridge/files';
import { statHere } from './fileFacts';

const REASONS: Readonly<Record<string, Unread>> = {
  ENOENT: 'gone',
  ENOTDIR: 'gone',
  EBUSY: 'locked',
  EPERM: 'locked',
  EACCES: 'locked',
};

/** Never fails. A device or a pipe, which may never end, is not read. */
export async function fileContent(path: string): Promise<Uint8Array | Unread> {
  try {
    return (await statHere(path)).isFile() ? await readFile(path) : 'broken';
  } catch (error) {
    return REASONS[(error as NodeJS.ErrnoException).code ?? ''] ?? 'broken';
  }
}

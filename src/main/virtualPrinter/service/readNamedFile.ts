import { readFile } from 'node:fs/promises';
import { fileName } from '../../../shared/fileName';
import { statHere } from '../../files/fileFacts';
import { inTime } from '../../files/inTime';
import { unreadable } from '../../files/readPdf';
import { codedError } from '../../saving/writeError';

/** In ms. Large documents may come from afar, but other prints wait meanwhile. */
const LONGEST_READING = 60_000;

/** A file that a profile names. Fails with a sentence for the user. */
export async function readNamedFile(path: string): Promise<Uint8Array> {
  try {
    return await inTime(read(path), LONGEST_READING);
  } catch (cause) {
    throw new Error(unreadable(fileName(path), (cause as NodeJS.ErrnoException).code), { cause });
  }
}

async function read(path: string) {
  // A device or a pipe may never end.
  if (!(await statHere(path)).isFile()) throw codedError('EINVAL', 'not a file');
  return readFile(path);
}

import type { StoredBytes } from '../../core/saving/fileVersion';
import { checkPageRead } from '../files/pageAccess';
import { readInto } from '../files/readInto';
import { freeArrays, reserveArray } from '../largeArrays';
import { checkVersion } from './fileVersion';

/**
 * The bytes of a file that the page has read or written before; nothing when it is another one by now, or can't be
 * read.
 */
export async function readStored({ location, version, length }: StoredBytes): Promise<Uint8Array | undefined> {
  if (!(length <= (version.size ?? 0))) return undefined;
  const bytes = reserveArray(length);
  try {
    await checkPageRead(location);
    await readInto(bytes, location);
    // Checked only now: the file may have been written meanwhile.
    await checkVersion(location, version);
    return bytes;
  } catch {
    freeArrays([bytes]);
    return undefined;
  }
}

import type { StoredBytes } from '../../core/saving/fileVersion';
import { checkPageRead } from '../files/pageAccess';
import { readInto } from '../files/readInto';
import { freeArrays, reserveArray } from '../largeArrays';
import { checkVersion } from './fileVersion';

/** Nothing when the file is another one by now, or can't be read. */
export async function readStored({ location, version, length }: StoredBytes): Promise<Uint8Array | undefined> {
  if (!(length <= (version.size ?? 0))) return undefined;
  const bytes = reserveArray(length);
  try {
    await checkPageRead(location);
    await readInto(bytes, location);
    // Only now: it may have been written meanwhile.
    await checkVersion(location, version);
    return bytes;
  } catch {
    freeArrays([bytes]);
    return undefined;
  }
}

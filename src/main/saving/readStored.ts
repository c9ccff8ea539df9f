import type { StoredBytes } from '../../core/saving/fileVersion';
import { freeArrays, reserveArray } from '../largeArrays';
import { systemFiles } from './fileOps';
import { checkVersion } from './fileVersion';

/** Nothing when the file is another one by now, or can't be read. */
export async function readStored({ location, version, length }: StoredBytes): Promise<Uint8Array | undefined> {
  if (!(length <= (version.size ?? 0))) return undefined;
  const bytes = reserveArray(length);
  try {
    const file = await systemFiles.read(location);
    try {
      for (let at = 0; at < length; ) {
        const count = await file.read(bytes.subarray(at), at);
        if (!count) throw new Error('the file has become shorter');
        at += count;
      }
    } finally {
      await file.close();
    }
    // Only now: it may have been written meanwhile.
    await checkVersion(location, version);
    return bytes;
  } catch {
    freeArrays([bytes]);
    return undefined;
  }
}

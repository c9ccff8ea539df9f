import { systemFiles } from '../saving/fileOps';

/** Fills the array with the beginning of a file. */
export async function readInto(bytes: Uint8Array, path: string) {
  const file = await systemFiles.read(path);
  try {
    for (let at = 0; at < bytes.length; ) {
      const count = await file.read(bytes.subarray(at), at);
      if (!count) throw new Error('the file has become shorter');
      at += count;
    }
  } finally {
    await file.close();
  }
}

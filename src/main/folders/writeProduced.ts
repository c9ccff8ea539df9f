import { documentWriteOptions, writeDocument } from '../saving/documentWrite';
import { WriteError } from '../saving/writeError';

/** Writes a file that a page has made, of whatever type. */
export async function writeProduced(path: string, bytes: unknown) {
  if (!(bytes instanceof Uint8Array)) {
    throw new WriteError({ reason: 'invalid', code: 'EINVAL', stage: 'check', attempts: 0 });
  }
  await writeDocument(path, [bytes], { ...documentWriteOptions(path), pdf: false });
}

import { nextTask } from './nextTask';

/** The page copies so much in a few milliseconds. */
const PIECE_BYTES = 4 * 1024 ** 2;

/** Several workers can share it. A large file would hold up the page if it were copied at once. */
export async function blobOf(bytes: Uint8Array): Promise<Blob> {
  const pieces: Blob[] = [];
  for (let at = 0; at < bytes.length; at += PIECE_BYTES) {
    if (at) await nextTask();
    pieces.push(new Blob([bytes.subarray(at, at + PIECE_BYTES) as Uint8Array<ArrayBuffer>]));
  }
  return new Blob(pieces);
}

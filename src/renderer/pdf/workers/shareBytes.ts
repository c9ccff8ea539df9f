import type { FileBytes } from '../opening/engine';
import { nextTask } from './nextTask';

const PIECE_BYTES = 4 * 1024 * 1024;

/** One copy for all workers, of which each reads what it needs. It is made in pieces: a large one would hold up the page. */
export async function shareBytes(bytes: FileBytes): Promise<Blob> {
  const pieces: Blob[] = [];
  for (let at = 0; at < bytes.length; at += PIECE_BYTES) {
    if (at) await nextTask();
    pieces.push(new Blob([new Uint8Array(bytes.slice(at, at + PIECE_BYTES))]));
  }
  return new Blob(pieces);
}

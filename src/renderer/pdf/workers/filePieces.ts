// Files on their way to a worker. They are copied in pieces: one that is large would hold up the page.
import { joinBytes } from '../../../shared/joinBytes';
import type { FileBytes } from '../opening/engine';
import { nextTask } from './nextTask';

export interface FilePiece {
  type: 'piece';
  /** Of the file. */
  name: string;
  size: number;
  offset: number;
  bytes: Uint8Array;
}

/** The page copies so much in a few milliseconds. */
const PIECE_BYTES = 1024 * 1024;

function* piecesOf(parts: readonly Uint8Array[]) {
  let [group, size] = [[] as Uint8Array[], 0];
  for (const part of parts) {
    for (let at = 0; at < part.length; ) {
      const next = part.subarray(at, at + PIECE_BYTES - size);
      group.push(next);
      [at, size] = [at + next.length, size + next.length];
      if (size < PIECE_BYTES) continue;
      yield joinBytes(group);
      [group, size] = [[], 0];
    }
  }
  // An empty file arrives, too.
  if (size || !parts.some(part => part.length)) yield joinBytes(group);
}

/** `parts` are those of the file, in their order. */
export async function sendFile(
  name: string,
  parts: readonly Uint8Array[],
  send: (piece: FilePiece, transfer: Transferable[]) => void,
  signal?: AbortSignal,
) {
  const size = parts.reduce((sum, part) => sum + part.length, 0);
  let offset = 0;
  for (const bytes of piecesOf(parts)) {
    if (offset) await nextTask();
    if (signal?.aborted) return;
    const { length } = bytes;
    send({ type: 'piece', name, size, offset, bytes }, [bytes.buffer]);
    offset += length;
  }
}

export function takePiece(files: Map<string, Uint8Array>, { name, size, offset, bytes }: FilePiece) {
  const file = files.get(name) ?? new Uint8Array(size);
  files.set(name, file);
  file.set(bytes, offset);
}

/** For who reads only some of it: nothing is copied before. */
export function asOneFile(parts: readonly Uint8Array[]): FileBytes {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  function slice(begin = 0, end = length) {
    const wanted: Uint8Array[] = [];
    let at = 0;
    for (const part of parts) {
      if (at + part.length > begin && at < end) wanted.push(part.subarray(Math.max(begin - at, 0), end - at));
      at += part.length;
    }
    return joinBytes(wanted);
  }
  return { length, slice };
}

import type { FileOps, WritableFile } from './fileOps';
import type { Chunks } from './safeWrite';
import { codedError } from './writeError';

/** Readers look for the signature of a PDF in so many bytes; what was written is checked by as many at both ends. */
const WINDOW = 1024;
/** In bytes. Given 8 MB at once, a virtual machine with Linux took three times as long. */
const LONGEST_WRITE = 1 << 19;

export const sizeOf = (chunks: Chunks) => chunks.reduce((size, chunk) => size + chunk.length, 0);

/** Fewer bytes than asked when the content ends before. */
export function sliceOf(chunks: Chunks, start: number, length: number): Buffer {
  const parts: Uint8Array[] = [];
  let position = 0;
  for (const chunk of chunks) {
    if (position >= start + length) break;
    parts.push(chunk.subarray(Math.max(0, start - position), Math.max(0, start + length - position)));
    position += chunk.length;
  }
  return Buffer.concat(parts);
}

export const hasPdfHeader = (chunks: Chunks) => sliceOf(chunks, 0, WINDOW).includes('%PDF-');

export async function writeAll(file: WritableFile, chunks: Chunks) {
  let position = 0;
  for (const chunk of chunks) {
    for (let rest = chunk; rest.length > 0; ) {
      const written = await file.write(rest.subarray(0, LONGEST_WRITE), position);
      if (written === 0) throw codedError('EIO', 'nothing was written');
      rest = rest.subarray(written);
      position += written;
    }
  }
}

/** Fails unless the file has the size, the beginning and the end of the content. */
export async function verify(ops: FileOps, path: string, chunks: Chunks) {
  const size = sizeOf(chunks);
  const length = Math.min(WINDOW, size);
  const file = await ops.read(path);
  try {
    const state = await ops.stat(path);
    let same = state.size === size;
    for (const start of [0, size - length]) {
      const found = Buffer.alloc(length);
      same &&= (await file.read(found, start)) === length && found.equals(sliceOf(chunks, start, length));
    }
    if (!same) throw codedError('EVERIFY', 'the file read again differs from what was written');
    return state;
  } finally {
    await file.close().catch(() => {});
  }
}

// The data of most photographs is in their PDF as it is. It never leaves the page: in the worker, an array of zeros takes
// its place, for which the system needs no memory as long as nobody reads it.

import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { joinBytes } from '../../../shared/joinBytes';
import { nextTask } from '../nextTask';

/** A file that is being written. A number stands for the whole of the picture file with this index. */
export type FileParts = (Uint8Array | number)[];

/** So much of a picture file tells all that must be known of it. */
export const headOf = (bytes: Uint8Array) => bytes.subarray(0, (jpegHeader(bytes)?.start ?? bytes.length) + 8);

export function standIn(head: Uint8Array, size: number) {
  if (head.length === size) return head;
  const bytes = new Uint8Array(size);
  bytes.set(head);
  return bytes;
}

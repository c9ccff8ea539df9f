import { bytes, listOf, request, text } from './member';

const id = text(100);

/** The pictures and files of comments that were copied: a page asks for them once they are pasted there. */
export const copiedFileMembers = {
  /** ids of those that are coming; all others are given up */
  copiedFilesAre: request(listOf(id)).answers<void>(),
  /** id, its content */
  copiedFilePut: request(id, bytes).answers<void>(),
  /** id → its content, or null when it was given up or does not come within 20 s */
  copiedFileGet: request(id).answers<Uint8Array | null>(),
};

import type { Binaries, BinaryId } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { binariesOf } from './binariesOf';

/** The pictures and files of these comments, but for those that can't be read. */
export function heldBinaries(pages: readonly Pick<PageRef, 'annotations'>[], binaries: Pick<Binaries, 'get'>) {
  const held = new Map<BinaryId, Uint8Array>();
  for (const id of binariesOf(pages)) {
    const bytes = binaries.get(id);
    if (bytes) held.set(id, bytes);
  }
  return held;
}

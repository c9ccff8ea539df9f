import type { MrcPage } from '../../../core/mrc/mrcPage';
import { openForMrc } from '../../../core/mrc/mrcWriter';
import type { Protection } from '../../../core/protection/saveProtected';
import { handOver } from '../workers/handOver';

/** What the worker does that writes a compact copy. */
export function createCopyWriter() {
  let copy: Awaited<ReturnType<typeof openForMrc>>;
  return {
    /** Answers which pages are to be drawn. */
    async open(file: Blob, analyze: boolean) {
      copy = await openForMrc(new Uint8Array(await file.arrayBuffer()), analyze);
      return copy.wanted;
    },
    write: async (index: number, page: MrcPage) => copy.write(index, page),
    finish: async (protection?: Protection) => handOver(await copy.finish(protection)),
  };
}

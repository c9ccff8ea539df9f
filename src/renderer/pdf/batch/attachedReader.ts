import { openAttachedPdfs } from '../../../core/attachments/attachedPdfs';
import type { PageSide } from '../workers/workerMessages';

/** For a worker: the one file that it is sent, and the PDFs that are attached to it. */
export function createAttachedReader({ files }: PageSide) {
  let opened: ReturnType<typeof openAttachedPdfs> | undefined;
  const open = () => (opened ??= openAttachedPdfs(files.get('file') ?? new Uint8Array()));

  return {
    list: async () => (await open()).list(),
    inPortfolio: async () => (await open()).inPortfolio(),
    read: async (rank: number) => (await open()).read(rank),
    replace: async (rank: number, content: Uint8Array) => (await open()).replace(rank, content),
    save: async () => (await open()).save(),
  };
}

// Holds one file and the PDFs that are attached to it, so that the page goes on answering.
import { type AttachedPdf, openAttachedPdfs } from '../../../core/attachments/attachedPdfs';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { type FilePiece, takePiece } from '../workers/filePieces';

const files = new Map<string, Uint8Array>();
let opened: ReturnType<typeof openAttachedPdfs> | undefined;

const open = () => (opened ??= openAttachedPdfs(files.get('file') ?? new Uint8Array()));

const reader = {
  list: async () => (await open()).list(),
  inPortfolio: async (): Promise<AttachedPdf[] | undefined> => (await open()).inPortfolio(),
  read: async (rank: number) => (await open()).read(rank),
  replace: async (rank: number, content: Uint8Array) => (await open()).replace(rank, content),
  save: async () => (await open()).save(),
};

export type AttachedReader = typeof reader;

const answer = createAnswerer(reader, (reply, transfer) => postMessage(reply, { transfer }));

addEventListener('message', ({ data }: MessageEvent<FilePiece | Question<AttachedReader>>) => {
  if (data.type === 'piece') takePiece(files, data);
  else void answer(data);
});

// Reads the files that are to be combined, so that the page goes on answering.

import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { type FilePiece, takePiece } from '../../../pdf/workers/filePieces';
import type { FactsReader } from './factsInWorker';
import { type FileFacts, readFileFacts } from './fileFacts';

const files = new Map<string, Uint8Array>();

const reader: FactsReader = {
  async read(id, password) {
    const bytes = files.get(id) ?? new Uint8Array();
    files.delete(id);
    return readFileFacts(bytes, password);
  },
};

const answer = createAnswerer(reader, reply => {
  const { parts = [] } = (reply.value ?? {}) as FileFacts;
  postMessage(reply, { transfer: [...new Set(parts.map(({ bytes }) => bytes.buffer as ArrayBuffer))] });
});

addEventListener('message', ({ data }: MessageEvent<FilePiece | Question<FactsReader>>) => {
  if (data.type === 'piece') takePiece(files, data);
  else void answer(data);
});

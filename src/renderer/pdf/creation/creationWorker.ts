// Makes PDFs of other files, so that the page goes on answering.
import { speakAs } from '../../../core/i18n';
import { isRecord } from '../../../shared/json';
import { createAnswerer, type Question, type Reply } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import { type FilePiece, takePiece } from '../workers/filePieces';
import { creators } from './creators';
import type { CreationWorker } from './inCreationWorker';

const files = new Map<string, Uint8Array>();

plugFonts();

const answer = createAnswerer<CreationWorker>(
  {
    create(name, count, values, { dictionary, locale }) {
      speakAs(dictionary, locale);
      const given = Array.from({ length: count }, (_, rank) => files.get(`${rank}`) ?? new Uint8Array());
      files.clear();
      return (creators[name] as (...all: unknown[]) => Promise<unknown>)(given, ...values);
    },
  },
  reply => postMessage(reply, { transfer: [...buffersIn(reply.value)] }),
);

/** The worker ends with its answer, so all files in it go over without being copied. */
function buffersIn(value: unknown): Set<ArrayBuffer> {
  if (value instanceof Uint8Array) return new Set([value.buffer as ArrayBuffer]);
  const inner = Array.isArray(value) ? value : isRecord(value) ? Object.values(value) : [];
  return new Set(inner.flatMap(entry => [...buffersIn(entry)]));
}

addEventListener('message', ({ data }: MessageEvent<Question<CreationWorker> | Reply | FilePiece>) => {
  if (data.type === 'piece') takePiece(files, data);
  else if (data.type === 'reply') takeReply(data);
  else void answer(data);
});

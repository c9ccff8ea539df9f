// Makes PDFs of other files, so that the page goes on answering.
import { speakAs } from '../../../core/i18n';
import { createAnswerer, type Question, type Reply } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import { buffersIn } from '../workers/buffersIn';
import { type FilePiece, takePiece } from '../workers/filePieces';
import { creators } from './creators';
import type { CreationWorker } from './inCreationWorker';

const files = new Map<string, Uint8Array>();

plugFonts();

const answer = createAnswerer<CreationWorker>(
  {
    create(name, count, values, { dictionary, locale }) {
      speakAs(dictionary, locale);
      // The files are found by their rank, not by the order in which they came. If "1" is missing
      // out of three, an empty array holds its place, so that indexes in the values still fit.
      const given = Array.from({ length: count }, (_, rank) => files.get(`${rank}`) ?? new Uint8Array());
      files.clear();
      // The files go first, then the values one by one. The cast is there because the creators
      // differ in their parameters.
      return (creators[name] as (...all: unknown[]) => Promise<unknown>)(given, ...values);
    },
  },
  // It ends with its answer.
  reply => postMessage(reply, { transfer: [...buffersIn(reply.value)] }),
);

addEventListener('message', ({ data }: MessageEvent<Question<CreationWorker> | Reply | FilePiece>) => {
  // Replies answer what this worker has asked of the page, so they must get through while a
  // creator is still waiting.
  if (data.type === 'piece') takePiece(files, data);
  else if (data.type === 'reply') takeReply(data);
  else void answer(data);
});

// Holds one file that is to be numbered, so that the page goes on answering.
import type { BatesFacts } from '../../../core/bates/batesFacts';
import { openNumbered, type SamplePage, type WantedPage } from '../../../core/bates/openNumbered';
import { speakAs } from '../../../core/i18n';
import { createAnswerer, type Question, type Reply } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import { type FilePiece, takePiece } from '../workers/filePieces';

const files = new Map<string, Uint8Array>();
let opened: Awaited<ReturnType<typeof openNumbered>> | undefined;

const reader = {
  speak: async (dictionary: ReadonlyMap<string, string>, locale: string) => speakAs(dictionary, locale),
  /** The one before is forgotten. */
  async open(name: string): Promise<BatesFacts> {
    const [bytes = new Uint8Array()] = files.values();
    files.clear();
    opened = undefined;
    opened = await openNumbered(name, bytes);
    return opened.facts;
  },
  async page(wanted: WantedPage): Promise<SamplePage> {
    if (!opened) throw new Error('no file is open');
    return opened.page(wanted);
  },
};

export type NumberedReader = typeof reader;

plugFonts();
const answer = createAnswerer(reader, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<FilePiece | Reply | Question<NumberedReader>>) => {
  if (data.type === 'piece') takePiece(files, data);
  else if (data.type === 'reply') takeReply(data);
  else void answer(data);
});

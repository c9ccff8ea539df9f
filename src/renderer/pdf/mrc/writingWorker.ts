// Writes one compact copy.
import { speakAs } from '../../../core/i18n';
import type { MrcPage } from '../../../core/mrc/mrcPage';
import { openForMrc } from '../../../core/mrc/mrcWriter';
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import type { Protection } from '../../../core/protection/saveProtected';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { fetchCMap } from '../../text/fetchCMap';

setCMapSource(fetchCMap);

/**
 * Set by `open`, which has to be answered before `write` or `finish` is called. Another `open`
 * replaces it.
 */
let copy: Awaited<ReturnType<typeof openForMrc>>;

const functions = {
  /** Answers which pages are to be drawn. */
  async open(file: Blob, analyze: boolean, dictionary: ReadonlyMap<string, string>, locale: string) {
    // Ahead of the opening, so that sentences that arise there already come from the dictionary.
    speakAs(dictionary, locale);
    copy = await openForMrc(new Uint8Array(await file.arrayBuffer()), analyze);
    return copy.wanted;
  },
  write: (index: number, page: MrcPage) => copy.write(index, page),
  finish: (protection?: Protection) => copy.finish(protection),
};
export type MrcWriter = typeof functions;

const answer = createAnswerer<MrcWriter>(functions, reply => {
  // An answer with `bytes` gives its buffer away instead of having it copied. The worker's own
  // view of it is empty afterwards, so nothing here may read those bytes again.
  const bytes = (reply.value as { bytes?: Uint8Array } | undefined)?.bytes;
  postMessage(reply, { transfer: bytes ? [bytes.buffer as ArrayBuffer] : [] });
});
addEventListener('message', ({ data }: MessageEvent<Question<MrcWriter>>) => void answer(data));

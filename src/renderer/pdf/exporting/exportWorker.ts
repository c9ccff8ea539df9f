// The worker of one export.
import { speakAs } from '../../../core/i18n';
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import { fetchCMap } from '../../text/fetchCMap';
import { buffersIn } from '../workers/buffersIn';
import type { ExportOrder, FromExporter } from './inExportWorker';
import { sourceOf } from './sourceOf';
import { WRITERS } from './writers';

setCMapSource(fetchCMap);

const answer = (message: FromExporter, transfer: Transferable[] = []) => postMessage(message, { transfer });

/** Nobody sees more. */
const PROGRESS_MS = 100;
let toldAt = 0;

function onProgress(done: number, total: number) {
  if (done > 0 && done < total && performance.now() - toldAt < PROGRESS_MS) return;
  toldAt = performance.now();
  answer({ type: 'progress', done, total });
}

addEventListener('message', async ({ data }: MessageEvent<ExportOrder>) => {
  const { name, bytes, password, values, dictionary, locale } = data;
  try {
    speakAs(dictionary, locale);
    const source = sourceOf(new Blob([bytes as Uint8Array<ArrayBuffer>]), password, onProgress);
    const result = await (WRITERS[name] as (...all: unknown[]) => Promise<unknown>)(source, ...values);
    answer({ type: 'made', result }, [...buffersIn(result)]);
  } catch (error) {
    answer({ type: 'failed', error: error instanceof Error ? error : new Error(String(error)) });
  }
});

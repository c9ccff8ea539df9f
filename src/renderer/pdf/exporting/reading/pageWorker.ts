// One of the workers that read the pages of a file for its export.
import type { DocxPage } from '../../../../core/exports/pages/exportPage';
import { setCMapSource } from '../../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { fetchCMap } from '../../../text/fetchCMap';
import { sourceOf } from '../sourceOf';
import { createExportReader, type ExportReader, type PageReading } from './readPage';

setCMapSource(fetchCMap);

let reader: ExportReader;

const functions = {
  async open(file: Blob, password: string | undefined, reading: PageReading) {
    reader = createExportReader(
      sourceOf(file, password, () => {}),
      reading,
    );
  },
  readLines: (index: number) => reader.readLines(index),
  readPage: (index: number) => reader.readPage(index),
  readWords: (index: number) => reader.readWords(index),
};
export type PageWorker = typeof functions;

const answer = createAnswerer<PageWorker>(functions, reply => {
  const { images = [] } = (reply.value ?? {}) as Partial<DocxPage>;
  postMessage(reply, { transfer: images.map(({ file }) => file.buffer as ArrayBuffer) });
});
addEventListener('message', ({ data }: MessageEvent<Question<PageWorker>>) => void answer(data));

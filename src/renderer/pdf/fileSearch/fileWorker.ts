// Reads files, one after the other, so that the page goes on answering.
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { fetchCMap } from '../../text/fetchCMap';
import { createFileReader, type FileReader } from './fileReader';

setCMapSource(fetchCMap);

const answer = createAnswerer<FileReader>(
  createFileReader((done, count) => postMessage({ type: 'alive', done, count })),
  reply => postMessage(reply),
);

addEventListener('message', ({ data }: MessageEvent<Question<FileReader>>) => void answer(data));

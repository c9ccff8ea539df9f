import { setCMapSource } from '../../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { fetchCMap } from '../../../text/fetchCMap';
import { createTextReader, type ReadText, type TextReader } from './textReader';

setCMapSource(fetchCMap);

/** Copies of thousands of texts would leave as many gaps in the memory of the page. */
const buffersOf = (texts: readonly ReadText[]) =>
  texts.flatMap(text => (text ? [text.text.buffer, text.places.buffer] : []));

const answer = createAnswerer<TextReader>(createTextReader(), reply =>
  postMessage(reply, { transfer: buffersOf((reply.value as ReadText[] | undefined) ?? []) }),
);

addEventListener('message', ({ data }: MessageEvent<Question<TextReader>>) => void answer(data));

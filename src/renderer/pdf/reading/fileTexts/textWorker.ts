import { setCMapSource } from '../../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { fetchCMap } from '../../../text/fetchCMap';
import { createTextReader, type TextReader } from './textReader';

setCMapSource(fetchCMap);

const answer = createAnswerer<TextReader>(createTextReader(), reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<TextReader>>) => void answer(data));

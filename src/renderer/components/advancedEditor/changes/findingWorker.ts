import { setCMapSource } from '../../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { fetchCMap } from '../../../text/fetchCMap';
import { createParagraphFinder, type ParagraphFinder } from './paragraphFinder';

setCMapSource(fetchCMap);

const answer = createAnswerer<ParagraphFinder>(createParagraphFinder(), reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<ParagraphFinder>>) => void answer(data));

/*
 * Answers each message by calling the method it asks for on one comparer, whose vocabulary and
 * read pages last between calls.
 */
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { fetchCMap } from '../../text/fetchCMap';
import { type Comparer, createComparer } from './comparer';

setCMapSource(fetchCMap);

const answer = createAnswerer<Comparer>(createComparer(), reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<Comparer>>) => void answer(data));

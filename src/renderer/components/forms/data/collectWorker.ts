// Reads many forms, so that the page goes on answering.
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { type AnswerCollector, createAnswerCollector } from './answerCollector';

const answer = createAnswerer(createAnswerCollector(), (reply, transfer) => postMessage(reply, { transfer }));

addEventListener('message', ({ data }: MessageEvent<Question<AnswerCollector>>) => void answer(data));

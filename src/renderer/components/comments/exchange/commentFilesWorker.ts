/*
 * Answers calls to `commentFiles` inside a worker, transferring the listed buffers instead of
 * copying them.
 */
import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { commentFiles } from './commentFiles';

const answer = createAnswerer(commentFiles, (reply, transfer) => postMessage(reply, { transfer }));

addEventListener('message', ({ data }: MessageEvent<Question<typeof commentFiles>>) => void answer(data));

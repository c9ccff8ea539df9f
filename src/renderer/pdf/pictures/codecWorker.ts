/*
 * Runs inside a worker: each message is a question for a method of `imageCodec`, and the answer is
 * posted back with its buffers transferred, not copied.
 */
import type { ImageCodec } from '../../../core/pictures/imageCodec';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { buffersIn } from '../workers/buffersIn';
import { imageCodec } from './imageCodec';

const answer = createAnswerer(imageCodec, reply => postMessage(reply, { transfer: [...buffersIn(reply)] }));

addEventListener('message', ({ data }: MessageEvent<Question<Required<ImageCodec>>>) => void answer(data));

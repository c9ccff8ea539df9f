/*
 * Holds one index keeper in a worker: each incoming message is a question answered from it, and
 * both replies and the keeper's own messages leave through postMessage.
 */
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { createIndexKeeper, type IndexKeeper } from './indexKeeper';

const keeper = createIndexKeeper(message => postMessage(message));

const answer = createAnswerer<IndexKeeper>(keeper, reply => {
  // The file of an index goes over without being copied.
  const { bytes } = Object(reply.value);
  postMessage(reply, { transfer: bytes instanceof Uint8Array ? [bytes.buffer as ArrayBuffer] : [] });
});

addEventListener('message', ({ data }: MessageEvent<Question<IndexKeeper>>) => void answer(data));

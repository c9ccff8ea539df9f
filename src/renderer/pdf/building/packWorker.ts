import { packHere } from '../../../core/pdf/streams/deflate';
import { createQueue } from '../../../shared/queue';
import { createAnswerer, type Question } from '../../../shared/workerCalls';

// The browser is slower with several at a time.
const inTurn = createQueue();

const packing = { pack: (data: Uint8Array<ArrayBuffer>) => inTurn(() => packHere(data)) };
export type Packing = typeof packing;

const answer = createAnswerer(packing, (reply, transfer) => postMessage(reply, { transfer }));

addEventListener('message', ({ data }: MessageEvent<Question<Packing>>) => void answer(data));

import { packHere } from '../../../core/pdf/streams/deflate';
import { createQueue } from '../../../shared/queue';

// The browser is slower with several at a time.
const inTurn = createQueue();

/** For a worker that packs streams beside a build. */
export const pack = (data: Uint8Array<ArrayBuffer>) => inTurn(() => packHere(data));

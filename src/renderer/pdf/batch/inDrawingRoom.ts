import { createRoom } from '../workers/createRoom';
import { unlessAborted } from '../workers/unlessAborted';

/** Two files at a time: each has up to four workers, which take hundreds of MB for a large page. */
const enter = createRoom(2);

/** For files whose pages are drawn: a few at a time. */
export async function inDrawingRoom<Result>(signal: AbortSignal, draw: () => Promise<Result>): Promise<Result> {
  const entering = enter(1);
  const hold = await unlessAborted(signal, entering).catch(error => {
    void entering.then(leave => leave(0));
    throw error;
  });
  try {
    return await draw();
  } finally {
    hold(0);
  }
}

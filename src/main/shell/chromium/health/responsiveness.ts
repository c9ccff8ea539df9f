import { setTimeout as delay } from 'node:timers/promises';
import type { Session } from '../protocol/protocol';

/** In ms. Each question wakes the page, the browser and the core: those of documents at rest are few. */
const ASK_EVERY = 5000;
const ASK_AGAIN = 1000;

/** Asks the page for a sign of life, again and again as long as it exists. Silence is told each time. */
export async function watchResponsiveness(session: Session, patience: number, tell: (responds: boolean) => void) {
  let hangs = false;
  while (!session.ended) {
    let isLate = false;
    const silent = () => {
      isLate = true;
      hangs = true;
      tell(false);
    };
    const limit = setTimeout(silent, hangs ? ASK_AGAIN : patience);
    // A refusal is an answer too: pages refuse while they load. An evaluation would leave a script behind each time.
    await session.send('Runtime.getIsolateId').catch(() => {});
    clearTimeout(limit);
    // A late answer proves nothing: reading the call stack of a page that hangs lets one out.
    if (hangs && !isLate) {
      hangs = false;
      tell(true);
    }
    await delay(hangs ? ASK_AGAIN : ASK_EVERY, undefined, { ref: false });
  }
}

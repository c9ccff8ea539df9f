import { setTimeout as delay } from 'node:timers/promises';
import type { Session } from './protocol';

/** In ms. */
const ASK_EVERY = 1000;

/** Asks the page for a sign of life, again and again as long as it exists. */
export async function watchResponsiveness(session: Session, patienceMs: number, tell: (responds: boolean) => void) {
  while (!session.ended) {
    let responds = true;
    const limit = setTimeout(() => {
      responds = false;
      tell(false);
    }, patienceMs);
    // A refusal is an answer too: pages refuse while they load.
    await session.send('Runtime.evaluate', { expression: '0' }).catch(() => {});
    clearTimeout(limit);
    if (!responds) tell(true);
    await delay(ASK_EVERY, undefined, { ref: false });
  }
}

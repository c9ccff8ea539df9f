import { setTimeout as delay } from 'node:timers/promises';
import type { Session } from '../protocol/protocol';

/** In ms. The protocol has no event for it. */
const LOOK_EVERY = 2000;

/** Tells when the process that draws for all pages has been replaced by another one. */
export async function watchGraphics(browser: Session, tell: () => void) {
  let known: number | undefined;
  while (!browser.ended) {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
    const now = processInfo.find(({ type }) => type === 'GPU')?.id;
    if (known !== undefined && now !== undefined && now !== known) tell();
    known = now ?? known;
    await delay(LOOK_EVERY, undefined, { ref: false });
  }
}

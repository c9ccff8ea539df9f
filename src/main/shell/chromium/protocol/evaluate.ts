import { setTimeout as delay } from 'node:timers/promises';
import type { Session } from './protocol';
import type { Commands } from './protocolCommands';

/** In ms. */
const ASK_AGAIN = 10;

/** Runs script in the page. While one page gives way to the next, the browser refuses: the next one is then asked. */
export async function evaluate(session: Session, ask: Parameters<Commands['Runtime.evaluate']>[0]) {
  for (;;) {
    try {
      return (await session.send('Runtime.evaluate', ask)).result;
    } catch (refusal) {
      if (!/navigated or closed|Cannot find .*context/.test(String(refusal))) throw refusal;
    }
    await delay(ASK_AGAIN);
  }
}

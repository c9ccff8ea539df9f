import type { Off } from '../../../../shared/signal';
import { connectSessionBus, type SessionBus } from '../../sessionBus';

/** In ms. A desktop may start after this program, or its bus anew. */
const PAUSE = 30_000;

/** Calls `begin` for each connection, until it is told to stop. */
export function stayOnBus(begin: (bus: SessionBus) => Promise<unknown>): Off {
  let bus: SessionBus | undefined;
  let next: NodeJS.Timeout | undefined;
  let isOver = false;

  async function join() {
    try {
      const joined = await connectSessionBus();
      joined.onClosed(wait);
      bus = joined;
      if (isOver) joined.close();
      else await begin(joined).catch(() => joined.close());
    } catch {
      wait();
    }
  }
  function wait() {
    if (!isOver) next = setTimeout(join, PAUSE).unref();
  }

  void join();
  return () => {
    isOver = true;
    clearTimeout(next);
    bus?.close();
  };
}

import type { PageView } from '../editing/pageView';
import { type EnginePage, enginePage } from '../opening/engine';

/** A zoom lets a page go and takes it again. */
const LINGER_MS = 300;

const holders = new WeakMap<EnginePage, number>();

/** The engine keeps a page's operations and decoded images for ever, unless it is told: when the last holder lets go. */
export function holdPage({ pdf, pageIndex }: PageView): () => void {
  const count = (page: EnginePage, change: number) => holders.set(page, (holders.get(page) ?? 0) + change);
  const held = enginePage(pdf, pageIndex).then(
    page => count(page, 1) && page,
    () => undefined, // its drawing fails too, and says so
  );
  return () =>
    void setTimeout(async () => {
      const page = await held;
      if (page && count(page, -1).get(page) === 0) page.cleanup();
    }, LINGER_MS);
}

import type { startDrawer } from './startDrawer';
import { whileReporting } from './whileReporting';

export type Drawer = ReturnType<typeof startDrawer>;

/**
 * What several drawers make, in its order. A few are made ahead. `report` is called before each, and regularly in between:
 * what it throws ends the work.
 */
export async function* drawAhead<Drawn, Helper = Drawer>(
  count: number,
  drawers: readonly Helper[],
  draw: (drawer: Helper, index: number) => Promise<Drawn>,
  report: (done: number) => void,
): AsyncGenerator<Drawn, void> {
  const ahead: Promise<Drawn>[] = [];
  let next = 0;
  function drawNext() {
    const drawer = drawers[next % drawers.length] as Helper;
    const drawn = draw(drawer, next++);
    // A failure is told to who waits for the pages later.
    drawn.catch(() => {});
    ahead.push(drawn);
  }
  for (let done = 0; done < count; done++) {
    // While one is waited for, no drawer runs out of work.
    while (next < Math.min(count, done + 2 * drawers.length)) drawNext();
    report(done);
    const drawn = ahead.shift();
    if (drawn) yield await whileReporting(drawn, () => report(done));
  }
}

import type { Browser, Page } from 'playwright-core';

interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  ts: number;
  /** In microseconds, as it went by and as the processor worked. */
  dur?: number;
  tdur?: number;
}

const MARK = 'measured-page';

/**
 * How long each task of the page's thread has kept the processor, in milliseconds: on a busy machine, the time that goes by
 * tells more of the others.
 */
export async function tasksDuring(browser: Browser, page: Page, work: () => Promise<unknown>): Promise<number[]> {
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] });
  await page.evaluate(mark => performance.mark(mark), MARK);
  await work();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const mark = traceEvents.find(({ name }) => name === MARK);
  return traceEvents
    .filter(({ name, pid, tid }) => /RunTask$/.test(name) && pid === mark?.pid && tid === mark.tid)
    .map(({ dur = 0, tdur = dur }) => tdur / 1000);
}

export function summary(tasks: readonly number[]) {
  const longerThan = (ms: number) => tasks.filter(task => task > ms).length;
  return `longest ${Math.round(Math.max(0, ...tasks))} ms, ${longerThan(16)} over 16 ms, ${longerThan(50)} over 50 ms`;
}

import type { PageFile } from '../../../core/redaction/pictures';
import { whileReporting } from '../printing/whileReporting';
import { inWorker } from '../workers/startWorker';
import { workersFor } from '../workers/workersFor';

/** To start another worker takes as long as to compare so many. */
const PAGES_EACH = 10;
const MOST_WORKERS = 2;
/** There are pages that would hold a drawing for hours. */
const PATIENCE_MS = 30_000;
/** After so many pages that can't be drawn, no other is tried. */
const MOST_FAILURES = 3;

/** `Pictures.differ` for a build, which calls `report` regularly meanwhile. */
export async function pagesDiffer(before: PageFile, after: PageFile, count: number, report: () => void) {
  const files = [before, after].map(parts => ({ blob: new Blob(parts as Uint8Array<ArrayBuffer>[]) }));
  const differ = Array.from({ length: count }, () => true);
  let [next, failures] = [0, 0];

  /** Until a page fails, which may have ended the worker. */
  const compare = () =>
    inWorker('comparedPictures', { patienceMs: PATIENCE_MS }, async ({ call }) => {
      await call('open', files);
      while (next < count) {
        const index = next++;
        differ[index] = await call('differ', index);
      }
    });
  async function work() {
    while (next < count && failures < MOST_FAILURES) await compare().catch(() => failures++);
  }
  const workers = Array.from({ length: workersFor(Math.ceil(count / PAGES_EACH), MOST_WORKERS) }, work);
  await whileReporting(Promise.all(workers), report);
  return differ;
}

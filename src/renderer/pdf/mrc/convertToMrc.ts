import { DEFAULT_MRC, type MrcOptions } from '../../../core/mrc/mrcPage';
import type { MrcCopy } from '../../../core/mrc/mrcWriter';
import type { Protection } from '../../../core/protection/saveProtected';
import { t } from '../../i18n';
import { copyOf } from '../opening/engine';
import { startDrawer } from '../printing/startDrawer';
import { whileReporting } from '../printing/whileReporting';
import { handOver } from '../workers/handOver';
import { startWorker } from '../workers/startWorker';
import { workersFor } from '../workers/workersFor';

/** A worker takes up to 400 MB to draw a page. */
const MOST_DRAWERS = 4;

export interface MrcResult extends MrcCopy {
  /** Damaged pages, which stayed as they were. */
  undrawn: number;
  /** The sizes of the files. */
  before: number;
  after: number;
}

/**
 * A compact copy of a finished PDF: its scans become sharp ink over a coarse background. Words, links, fields, comments and
 * bookmarks stay. `onProgress` is called regularly, and what it throws ends the work.
 */
export async function convertToMrc(
  bytes: Uint8Array,
  options: MrcOptions = DEFAULT_MRC,
  onProgress: (done: number, total: number) => void = () => {},
  protection?: Protection,
): Promise<MrcResult> {
  const brokenOff = () => t('La construction du PDF s’est interrompue.');
  const drawers = [startDrawer(brokenOff)];
  const writer = startWorker('mrc', { brokenOff });
  let [done, total, undrawn] = [0, 1, 0];
  const report = () => onProgress(done, total);

  async function convert() {
    const file = await (drawers[0] as (typeof drawers)[0]).call('share', handOver(await copyOf(bytes)));
    const wanted = await writer.call('open', file, options.analyze);
    const waiting = [...wanted.keys()].filter(index => wanted[index]);
    total = wanted.length;
    done = total - waiting.length;
    const count = workersFor(waiting.length, MOST_DRAWERS);
    while (drawers.length < count) drawers.push(startDrawer(brokenOff));
    await Promise.all(
      drawers.slice(0, count).map(async ({ call }) => {
        await call('open', file);
        for (let index = waiting.shift(); index !== undefined; index = waiting.shift()) {
          const page = await call('separate', index, options);
          if (page) await writer.call('write', index, page);
          else undrawn++;
          done++;
        }
      }),
    );
    return writer.call('finish', protection);
  }

  try {
    report();
    const copy = await whileReporting(convert(), report);
    report();
    return { ...copy, undrawn, before: bytes.length, after: copy.bytes.length };
  } finally {
    for (const { end } of [...drawers, writer]) end();
  }
}

import type { PageFile } from '../../../core/redaction/pictures';
import { startComparers } from '../comparison/report/startWorkers';
import { drawAhead } from '../printing/drawAhead';
import { whileReporting } from '../printing/whileReporting';

/** A damaged page can hold a drawing for ever. */
const PATIENCE_MS = 60_000;

/** `Pictures.differ` for a build, which calls `report` regularly meanwhile. */
export async function pagesDiffer(before: PageFile, after: PageFile, count: number, report: () => void) {
  const files = [before, after].map(parts => ({ blob: new Blob(parts as Uint8Array<ArrayBuffer>[]) }));
  const { comparers, opened, end } = startComparers(files, count, PATIENCE_MS);
  try {
    await whileReporting(opened, report);
    const differ: boolean[] = [];
    const compare = ({ call }: (typeof comparers)[number], index: number) => call('differ', index).catch(() => true);
    for await (const isOther of drawAhead(count, comparers, compare, report)) differ.push(isOther);
    return differ;
  } finally {
    end();
  }
}

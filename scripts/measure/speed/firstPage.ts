/*
 * Times how long a file takes to show its first page, in the program and in the bare engine. Both
 * sides open the same file in the same browser setup, which `start` prepares once and `stop` ends.
 */
import { openFile, startPages } from '../shownPage';
import { LONG_MANUAL, SHORT_MANUAL, scans } from './material';
import type { Row } from './row';

const firstPage = (of: string, findFile: () => string | Promise<string>): Row => ({
  work: `first page of ${of}`,
  peer: 'the bare engine',
  unit: 'ms',
  goal: 1.2,
  rounds: 9,
  async start() {
    // Found first, as scans may have to be made.
    const file = await findFile();
    const { inNewPage, end } = await startPages();
    const open = (who: 'ours' | 'bare') => () => inNewPage(file, page => openFile(page, who)).then(({ ms }) => ms);
    return { ours: open('ours'), theirs: open('bare'), stop: end };
  },
});

export const firstPageLong = firstPage('2,400 pages', () => LONG_MANUAL);
export const firstPageHeavy = firstPage('90 MB', () => scans('photos.pdf', 120, 90));
export const firstPageShort = firstPage('52 pages', () => SHORT_MANUAL);

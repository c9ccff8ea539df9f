/*
 * Times the export of the middle manual as text or Word, with pdftotext as the peer of both rows.
 * `exportRow` builds the rows, which differ in format, wording and goal.
 */
import { readFileSync } from 'node:fs';
import { devNull } from 'node:os';
import type { ExportFormat } from '../../../test/exportPage/main';
import { exportHere } from '../exportHere';
import { MIDDLE_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

export function exportTimed(format: string) {
  // Read before the clock starts, so that only the export counts.
  const file = new Uint8Array(readFileSync(MIDDLE_MANUAL));
  return timed(() => exportHere(file, format as ExportFormat));
}

const exportRow = (format: ExportFormat, row: Pick<Row, 'work' | 'goal'>): Row => ({
  ...row,
  peer: 'pdftotext -layout',
  unit: 'cpu ms',
  async start() {
    return {
      ours: () => runTask('exportHere', format).cpuMs,
      theirs: () => runPeer('pdftotext', '-q', '-layout', MIDDLE_MANUAL, devNull).cpuMs,
    };
  },
});

export const exportText = exportRow('text', { work: '236 pages exported as text', goal: 2 });
export const exportWord = exportRow('word', { work: '236 pages exported as a Word document', goal: 6 });

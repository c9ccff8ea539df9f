/*
 * Compares reading the text of a long manual, from opening the file to grouping the lines of each
 * page into blocks, with pdftotext. Both sides run as processes of their own, ours through
 * `runTask`.
 */
import { readFileSync } from 'node:fs';
import { devNull } from 'node:os';
import { openPdf } from '../../../src/core/pdf/openPdf';
import { textBlocks } from '../../../src/core/text/lines/textBlocks';
import { readPageText } from '../../../src/core/text/readPageText';
import { LONG_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

export const readAllTextHere = (file: string) =>
  timed(async () => {
    for (const page of (await openPdf(readFileSync(file))).getPages()) textBlocks(readPageText(page));
  });

export const allText: Row = {
  work: 'text of 2,400 pages',
  peer: 'pdftotext',
  unit: 'ms',
  goal: 0.8,
  start: async () => ({
    ours: () => runTask('readAllTextHere', LONG_MANUAL).ms,
    // Writing to the null device spares the peer the disk, as ours writes no text either.
    theirs: () => runPeer('pdftotext', '-q', LONG_MANUAL, devNull).ms,
  }),
};

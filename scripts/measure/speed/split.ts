/*
 * Times splitting a long manual into one file per page, beside qpdf, both in processor time. The
 * two write into one temporary folder under different names, and it is removed at the end.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDocument } from '../../../test/openDocument';
import { LONG_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

export async function splitHere(file: string, folder: string) {
  const { pages, buildParts } = await openDocument([readFileSync(file)]);
  return timed(async () => {
    let done = 0;
    // Each part is written before the next is asked for. The names count from 1 in each run, so a
    // later round writes over the files of the one before.
    for await (const { bytes } of buildParts(pages.map(page => ({ pages: [page] })))) {
      writeFileSync(join(folder, `${++done}.pdf`), bytes);
    }
  });
}

export const split: Row = {
  work: '2,400 pages split into single files',
  peer: 'qpdf --split-pages',
  unit: 'cpu ms',
  goal: 1,
  rounds: 3,
  async start() {
    const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
    return {
      ours: () => runTask('splitHere', LONG_MANUAL, folder).cpuMs,
      theirs: () => runPeer('qpdf', '--no-warn', '--split-pages', LONG_MANUAL, join(folder, 'q')).cpuMs,
      stop: () => rmSync(folder, { recursive: true }),
    };
  },
};

/*
 * Times the comparison of a manual with a saved copy of itself, against comparepdf on the same two
 * files. The row makes the copy once in `start`, and both sides then read it until `stop` removes
 * it. In the task, opening the comparer comes before the clock starts, while opening and reading
 * the files count.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createComparer } from '../../../src/renderer/pdf/comparison/comparer';
import { openDocument } from '../../../test/openDocument';
import { plugTextSources } from '../files';
import { MIDDLE_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

export async function compareHere(...files: string[]) {
  plugTextSources();
  const comparer = createComparer();
  const read = async (file: string) => {
    const opened = await comparer.open(file, new Blob([readFileSync(file)]), '');
    if (!('pageCount' in opened)) throw new Error(JSON.stringify(opened));
    // The file is part of the key, since both documents have a page of each index.
    const keys = Array.from({ length: opened.pageCount }, (_, index) => `${file} ${index}`);
    await comparer.read(
      file,
      keys.map((key, pageIndex) => ({ key, pageIndex })),
    );
    return keys;
  };
  return timed(async () => {
    // The second file is read only after the first is done.
    const [older = [], newer = []] = [await read(files[0] ?? ''), await read(files[1] ?? '')];
    await comparer.compare(older, newer, {});
  });
}

export const compareVersions: Row = {
  work: '236 pages compared with what a save makes of them',
  peer: 'comparepdf',
  unit: 'cpu ms',
  goal: 2,
  async start() {
    const changed = join(tmpdir(), `ostrel-measure-${process.pid}.pdf`);
    const { build } = await openDocument([readFileSync(MIDDLE_MANUAL)]);
    writeFileSync(changed, (await build()).bytes);
    // Lets a Qt program run without a display. Programs started from here inherit it.
    process.env.QT_QPA_PLATFORM = 'offscreen';
    return {
      ours: () => runTask('compareHere', MIDDLE_MANUAL, changed).cpuMs,
      theirs: () => runPeer('comparepdf', MIDDLE_MANUAL, changed).cpuMs,
      stop: () => rmSync(changed),
    };
  },
};

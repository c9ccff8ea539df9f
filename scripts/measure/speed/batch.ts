/*
 * Times the cleaning of many small files in one batch against starting qpdf once for each of them.
 * The files are cut from the long manual before the rounds begin, and both sides read the same
 * ones in every round.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openBatchPage } from '../batchPage';
import { LONG_MANUAL } from './material';
import type { Row } from './row';

export const batch: Row = {
  work: '240 files cleaned in a batch',
  peer: 'qpdf, once for each',
  unit: 'ms',
  goal: 1.5,
  rounds: 3,
  async start() {
    const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
    // 2,400 pages in parts of 10 make the 240 files.
    spawnSync('qpdf', [
      '--no-warn',
      '--split-pages=10',
      '--pages',
      LONG_MANUAL,
      '1-2400',
      '--',
      LONG_MANUAL,
      join(folder, 'part.pdf'),
    ]);
    const paths = readdirSync(folder).map(name => join(folder, name));
    const written = join(tmpdir(), 'ostrel-measure-qpdf.pdf');
    const page = await openBatchPage({ paths });
    return {
      ours: async () => (await page.run({ output: 'pdf', sanitize: { metadata: true, javascript: true } })).ms,
      theirs() {
        const start = performance.now();
        // Each run overwrites the same output, and starting the process is part of the time.
        for (const path of paths) spawnSync('qpdf', ['--no-warn', path, written]);
        return performance.now() - start;
      },
      async stop() {
        await page.stop();
        for (const path of [folder, written]) rmSync(path, { recursive: true });
      },
    };
  },
};

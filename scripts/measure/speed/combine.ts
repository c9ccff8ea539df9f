/*
 * Compares joining many small files into one with what qpdf needs for the same files, in processor
 * time. The parts are cut from the long manual once, before the first round. Ours also makes
 * bookmarks, which the peer isn't asked for.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { combineFiles } from '../../../src/core/build/combineFiles';
import { LONG_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

/** As letters and their annexes have them. */
const PAGES_PER_FILE = 5;

export const combineHere = (built: string, ...paths: string[]) =>
  timed(async () => {
    const files = paths.map((path, index) => ({ name: `${index}.pdf`, bytes: readFileSync(path) }));
    writeFileSync(built, (await combineFiles(files, { bookmarks: true })).bytes);
  });

export const combine: Row = {
  work: '100 files of 5 pages combined',
  peer: 'qpdf --pages',
  unit: 'cpu ms',
  goal: 1,
  async start() {
    const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
    // Pages 1 to 500, cut into fives, give the 100 files.
    const pages = ['--pages', '.', `1-${100 * PAGES_PER_FILE}`, '--'];
    runPeer('qpdf', '--no-warn', `--split-pages=${PAGES_PER_FILE}`, LONG_MANUAL, ...pages, join(folder, 'part'));
    // Listed before the first round, because both results are later written to the same folder and
    // must not be taken for parts.
    const parts = readdirSync(folder).map(name => join(folder, name));
    return {
      ours: () => runTask('combineHere', join(folder, 'ours.pdf'), ...parts).cpuMs,
      theirs: () => runPeer('qpdf', '--empty', '--pages', ...parts, '--', join(folder, 'theirs.pdf')).cpuMs,
      stop: () => rmSync(folder, { recursive: true }),
    };
  },
};

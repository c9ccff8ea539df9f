/*
 * Compares removing all that `EVERYTHING` names from the long manual with qpdf merely reading and
 * rewriting it. The peer does less work, and processor time is compared instead of time on the
 * clock.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sanitizePdf } from '../../../src/core/build/finished/sanitizePdf';
import { LONG_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

const EVERYTHING = {
  metadata: true,
  javascript: true,
  attachments: true,
  links: true,
  comments: true,
  bookmarks: true,
  hiddenLayers: true,
  searchIndex: true,
  croppedContent: true,
  alternates: true,
};

/**
 * Reading the file and writing the result lie inside the timed part, as they do for qpdf.
 */
export const cleanHere = (file: string, made: string) =>
  timed(async () => writeFileSync(made, (await sanitizePdf(readFileSync(file), EVERYTHING)).bytes));

export const clean: Row = {
  work: 'everything unseen taken out of 2,400 pages',
  peer: 'qpdf, reading and writing them',
  unit: 'cpu ms',
  goal: 3,
  rounds: 3,
  async start() {
    // Both sides write to this path in turn, and the process id keeps two measurements at once
    // apart.
    const made = join(tmpdir(), `ostrel-measure-${process.pid}.pdf`);
    return {
      ours: () => runTask('cleanHere', LONG_MANUAL, made).cpuMs,
      theirs: () => runPeer('qpdf', '--no-warn', '--object-streams=generate', LONG_MANUAL, made).cpuMs,
      stop: () => rmSync(made),
    };
  },
};

// Times splitting documents into their pages beside `qpdf --split-pages`.
//   npm run measure -- splitSpeed FILE…
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { openDocument } from '../../test/openDocument';

/**
 * Node gives microseconds: 1,500,000 for the user and 500,000 for the system make 2 seconds.
 */
const seconds = ({ userCPUTime, systemCPUTime }: NodeJS.ResourceUsage) => (userCPUTime + systemCPUTime) / 1e6;

for (const file of process.argv.slice(2)) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  // Some need a password, or are too damaged.
  const result = await split(file, folder).catch(String);
  console.log(basename(file), result);
  rmSync(folder, { recursive: true });
}

/**
 * Runs qpdf first, then our own split in this process, whose share is the difference between two
 * readings of its processor time. The document is opened before the first reading. The names `q…`
 * and `1.pdf`, `2.pdf` keep the two sets apart in one folder.
 */
async function split(file: string, folder: string) {
  const timed = spawnSync(
    '/usr/bin/time',
    ['-f', '%U %S', 'qpdf', '--no-warn', '--split-pages', file, join(folder, 'q')],
    {
      encoding: 'utf8',
    },
  );
  // qpdf may write to the same stream, but `time` writes last: a final line `1.52 0.31` gives the
  // two numbers.
  const [user = 0, system = 0] = (timed.stderr.trim().split('\n').at(-1) ?? '').split(' ').map(Number);
  const { pages, buildParts } = await openDocument([readFileSync(file)]);

  const before = seconds(process.resourceUsage());
  let [done, bytes] = [0, 0];
  for await (const part of buildParts(pages.map(page => ({ pages: [page] })))) {
    await writeFile(join(folder, `${++done}.pdf`), part.bytes);
    bytes += part.bytes.length;
  }
  const ours = seconds(process.resourceUsage()) - before;
  // The memory is the highest this process has reached so far, so with several files it can stem
  // from an earlier one.
  return {
    parts: done,
    'qpdf, s': user + system,
    'ours, s': ours,
    'to qpdf': Number((ours / (user + system)).toFixed(1)),
    'MB written': Math.round(bytes / 2 ** 20),
    'memory, MB': Math.round(process.resourceUsage().maxRSS / 1024),
  };
}

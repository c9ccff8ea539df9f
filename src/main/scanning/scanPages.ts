import { mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { ScannedPage, ScanResult } from '../../bridge/scanning';
import { imageKind } from '../../core/images/imageKind';
import { readInto } from '../files/readInto';
import { workFolders } from '../files/workFolders';
import { t } from '../i18n';
import { freeArrays, reserveArray } from '../largeArrays';
import type { RunTool } from '../tools/runTool';
import { type ToolAnswer, toolResult } from '../tools/toolAnswer';
import type { ScanCommand } from './scanCommands';
import { scanError } from './scanError';

const isOwnFolder = (path: string) =>
  /^(quorvin-pdf-(scan|chargeur)|ostrel-(numerisation|twain-pages))-\w{6}$/.test(basename(path));

const folders = workFolders('numerisations-en-cours', isOwnFolder);

/** Removes the pages that an abrupt end of the program has left. */
export const removeInterruptedScans = folders.removeLeft;

/** It lies in the folder as long as nobody stops the scan. */
const GOES_ON = 'en-cours';

/**
 * Scans, and gives each page while the scanner goes on. A page's bytes are there until the next one is asked for. A
 * failure, and the stop that `signal` asks for, come after the last page.
 */
export async function* scanPages(
  runTool: RunTool,
  command: ScanCommand,
  signal: AbortSignal,
): AsyncGenerator<ScannedPage, ScanResult> {
  const { number = 1, without, statusOf } = command;
  const folder = await mkdtemp(join(tmpdir(), command.folder));
  folders.add(folder);
  try {
    await writeFile(join(folder, GOES_ON), '');
    const scan = startScan(runTool, command, folder, signal);
    let count = 0;
    for await (const file of scan.files()) {
      const bytes = await takeFile(join(folder, file));
      try {
        yield { name: t('Numérisation {x}.{ext}', { x: number + count, ext: extensionFor(file, bytes) }), bytes };
      } finally {
        freeArrays([bytes]);
      }
      count++;
    }

    const { status, simplex } = toolResult(await scan.answer);
    signal.throwIfAborted();
    const told = statusOf(String(status ?? ''));
    // A feeder is empty after its last sheet too.
    if (told && !(told === 'empty' && count)) return { status: told };
    return count ? { status: 'ok', simplex: simplex === true } : { status: without };
  } catch (error) {
    throw scanError(error);
  } finally {
    await folders.remove(folder);
  }
}

function startScan(runTool: RunTool, command: ScanCommand, folder: string, signal: AbortSignal) {
  const { verb, args, env, timeout, timeToStop = 0, pages } = command;
  signal.throwIfAborted();
  const ending = new AbortController();
  signal.addEventListener('abort', () => {
    rm(join(folder, GOES_ON), { force: true }).catch(() => {});
    setTimeout(() => ending.abort(signal.reason), timeToStop).unref();
  });
  let isOver = false;
  let wake = () => {};
  const end = () => {
    isOver = true;
    wake();
  };
  const answer: Promise<ToolAnswer> = runTool(verb, args(folder), {
    timeout,
    signal: ending.signal,
    ...(env && { env }),
    onSignal: told => told === 'page' && wake(),
  });
  answer.then(end, end);

  return {
    answer,
    /** The names of the pages, each once. Those that are there together come in the order of their characters. */
    async *files() {
      const taken = new Set<string>();
      for (let isLast = false; !isLast; ) {
        const woken = new Promise<void>(resolve => {
          wake = resolve;
        });
        isLast = isOver;
        const found = (await readdir(folder)).filter(name => pages.test(name) && !taken.has(name)).sort();
        for (const name of found) {
          taken.add(name);
          yield name;
        }
        if (!isOver) await woken;
      }
    },
  };
}

/** Each page may have dozens of megabytes: it leaves the disk as soon as it is read. */
async function takeFile(path: string) {
  const bytes = reserveArray((await stat(path)).size);
  await readInto(bytes, path);
  await rm(path, { force: true }).catch(() => {});
  return bytes;
}

const EXTENSIONS: Readonly<Record<string, string>> = { jpg: 'jpg', png: 'png', bmp: 'bmp', tiff: 'tif' };

/** Drivers don't all write the format that they were asked for. */
const extensionFor = (file: string, bytes: Uint8Array) =>
  EXTENSIONS[imageKind(bytes) ?? ''] ?? file.replace(/^.*\./, '');

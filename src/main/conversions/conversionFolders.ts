import { randomUUID } from 'node:crypto';
import { mkdir, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { privateFolder } from '../files/privateFolder';
import { workFolders } from '../files/workFolders';

const OFFICE = 'quorvin-pdf-office-';
const POSTSCRIPT = 'postscript';
const PAGES = 'pages-web';

const folders = workFolders(
  'conversions-en-cours',
  path =>
    new RegExp(`^${OFFICE}\\w{6}$`).test(basename(path)) ||
    ([POSTSCRIPT, PAGES].includes(basename(dirname(path))) && /^[\da-f-]{36}$/.test(basename(path))),
);

/** Removes what an abrupt end of the program has left of documents. */
export const removeInterruptedConversions = folders.removeLeft;

/** A folder that only this user reads, until `use` ends. */
async function inFolder<Result>(folder: string, use: (folder: string) => Promise<Result>) {
  folders.add(folder);
  try {
    return await use(folder);
  } finally {
    await folders.remove(folder);
  }
}

export const inOfficeFolder = async <Result>(use: (folder: string) => Promise<Result>) =>
  inFolder(await mkdtemp(join(tmpdir(), OFFICE)), use);

const inFolderOf =
  (kind: string) =>
  async <Result>(use: (folder: string) => Promise<Result>) => {
    const folder = join(await privateFolder(join(tmpdir(), 'Ostrel PDF')), kind, randomUUID());
    await mkdir(folder, { recursive: true });
    return inFolder(folder, use);
  };
export const inPostscriptFolder = inFolderOf(POSTSCRIPT);
export const inPageFolder = inFolderOf(PAGES);

import { randomUUID } from 'node:crypto';
import { type FileHandle, open, writeFile } from 'node:fs/promises';
import { dirname, extname, isAbsolute, join, relative } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { fileName } from '../../shared/fileName';
import { openWithin, READ_AT_ONCE } from '../files/openWithin';
import { checkPageRead, isInside } from '../files/pageAccess';
import { unreadable } from '../files/readPdf';
import { openWatched } from '../files/watchedFolders';
import { t } from '../i18n';
import { codedError, codeOf } from '../saving/writeError';
import { createHostFinder, mayLoadFromWeb } from './hostFinder';
import { isShownBeside } from './shownBeside';
import type { WebStart } from './webAddress';

const HTML_FILE = /\.(?:s?html?|xhtml)$/i;

/** Where pages of the workstation lie as far as they know: their scripts could tell it to anybody. */
const SHOWN_PLACE = process.platform === 'win32' ? 'C:\\page' : '/page';

/** In letters, with its dot. */
const LONGEST_TYPE = 16;

/** Of a page, and of all that it shows from its folder. */
const MOST_BYTES = 1024 ** 3;

/** What is said of names that no file has: folders, and what no disk could hold. */
const NO_FILE = ['ENOENT', 'ENOTDIR', 'EINVAL', 'ENAMETOOLONG', 'ERR_INVALID_ARG_VALUE'];

/**
 * A page of the workstation, which may come from anybody. The browser gets copies of it and of what it may show, in a
 * folder that they are left in.
 */
export async function localStart(
  { path, isUnseen = false }: { path: string; isUnseen?: boolean | undefined },
  copies: string,
): Promise<WebStart> {
  if (!HTML_FILE.test(path) || !isAbsolute(path)) throw new Error(t('Fichier HTML attendu (.htm, .html, .shtml)'));
  await checkPageRead(path);
  const folder = dirname(path);
  const findHost = isUnseen ? async () => [] : createHostFinder();
  const openBeside = (other: string) => (isUnseen ? openWatched(other) : openWithin(folder, other));
  /** The addresses of the copies, by the paths of the files. */
  const copied = new Map<string, Promise<string>>();
  const leftOut = new Set<string>();

  let room = MOST_BYTES;
  async function copyTo(copy: string, opening: Promise<FileHandle>) {
    const file = await opening;
    try {
      const { size } = await file.stat();
      room -= size;
      if (room < 0) throw codedError('EFBIG', `${copy} is too large`);
      // No further than it goes now: its writer may never end.
      await writeFile(copy, file.createReadStream({ end: size }));
      return pathToFileURL(copy).href;
    } finally {
      await file.close();
    }
  }
  function copyOf(file: string, opening = () => openBeside(file)) {
    // By its type the browser knows what it is. What follows the last dot may also be half an address of the web.
    const type = extname(file).slice(0, LONGEST_TYPE);
    const copy = copied.get(file) ?? copyTo(join(copies, randomUUID() + type), opening());
    copied.set(file, copy);
    return copy;
  }
  function pathOf(address: string) {
    const shown = fileURLToPath(address);
    return isInside(SHOWN_PLACE, shown) ? join(folder, relative(SHOWN_PLACE, shown)) : undefined;
  }

  async function load(page: string, address: string) {
    if (!/^file:/i.test(address)) return !isUnseen && mayLoadFromWeb(address);
    const asked = pathOf(address);
    if (asked === undefined) {
      // Beside its folder, nobody looks whether it is there.
      leftOut.add(relative(SHOWN_PLACE, fileURLToPath(address)));
      return false;
    }
    try {
      if (asked === page) return await copyOf(asked);
      if (isShownBeside(page, asked)) return await copyOfOther(asked);
      await (await openBeside(asked)).close();
    } catch (error) {
      if (NO_FILE.includes(codeOf(error))) return false;
    }
    leftOut.add(relative(folder, asked));
    return false;
  }
  /** First by its name: where a link leads to another server, even to look there tells that one who asks. */
  async function copyOfOther(file: string) {
    const copy = await copyOf(file);
    await checkPageRead(file);
    return copy;
  }
  const startOf = (page: string, address: string): WebStart => ({
    address,
    leftOut,
    isOffline: isUnseen,
    mayLoad: other => load(page, other).catch(() => false),
    findHost,
    async follow(link) {
      const linked = /^file:/i.test(link) ? pathOf(link) : undefined;
      if (linked === undefined || !HTML_FILE.test(linked)) return undefined;
      await copyOfOther(linked);
      return startOf(linked, link);
    },
  });

  // The user has chosen it, even where it is a link to another folder.
  await copyOf(path, () => (isUnseen ? openWatched(path) : open(path, READ_AT_ONCE))).catch(cause => {
    throw new Error(unreadable(fileName(path), codeOf(cause)), { cause });
  });
  return startOf(path, pathToFileURL(join(SHOWN_PLACE, fileName(path))).href);
}

import { lstat, mkdir, readdir, readFile, rename, rm, rmdir } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import type { ClipArtItem, clipArtMembers } from '../../bridge/clipArt';
import { byText } from '../../shared/byText';
import { createQueue } from '../../shared/queue';
import { unreadable } from '../files/readPdf';
import { fillFreeName } from '../folders/freeNames';
import { nameAlone } from '../folders/targetIn';
import { writeProduced } from '../folders/writeProduced';
import { t } from '../i18n';
import { writeErrorMessage } from '../saving/documentWrite';
import { writeError } from '../saving/writeError';
import type { PageHandlers } from '../shell/serve';
import { isPicture, libraryName } from './libraryName';

const FOLDER = 'ClipArt';

/** Of the entry itself: what a link leads to lies elsewhere. Undefined where nothing is. */
const look = (path: string) => lstat(path, { bigint: true }).catch(() => undefined);

/** The user's pictures, in a folder for each category. Whatever a page sends, no path leaves the library. */
export function createClipArt(profile: string): PageHandlers<typeof clipArtMembers> {
  const library = join(profile, FOLDER);
  const inTurn = createQueue();

  async function categoryFolder(category: string) {
    const folder = await placeOf(library, category);
    const found = await look(folder);
    if (found && !found.isDirectory()) throw taken(folder);
    return folder;
  }
  async function picturePath(category: string, name: string) {
    const path = await placeOf(await categoryFolder(category), name);
    if (isPicture(path) && (await look(path))?.isFile()) return path;
    throw new Error(unreadable(name, 'ENOENT'));
  }

  /** Tabs change the library one after the other. A failure is a sentence for the user. */
  const change = <Result>(work: () => Promise<Result>) =>
    inTurn(work).catch(cause => {
      if (!cause.code) throw cause;
      const path = cause.path ?? library;
      throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'replace' }), path), { cause });
    });

  return {
    async clipArtList() {
      await mkdir(library, { recursive: true });
      const names = await readdir(library);
      const found = await Promise.all(names.map(name => look(join(library, name))));
      const categories = names.filter((_, index) => found[index]?.isDirectory()).sort(byText);
      const items = await Promise.all(categories.map(category => picturesIn(join(library, category))));
      return { categories, items: items.flat() };
    },

    clipArtRead: async ({ signal }, category, name) => readFile(await picturePath(category, name), { signal }),

    clipArtAdd: (_caller, category, files, overwrite) =>
      change(async () => {
        const folder = await categoryFolder(category);
        await mkdir(folder, { recursive: true });
        const names: string[] = [];
        for (const { name, bytes } of files) {
          if (!isPicture(name) || !bytes.length) continue;
          // ".png" alone has no name yet.
          let path = join(folder, libraryName(name.replace(/^[.\s]*(?=\.\w+$)/, t('Image'))));
          if (overwrite && (await look(path))?.isFile()) await write(path, bytes);
          else {
            await fillFreeName(path, free => {
              path = free;
              return write(free, bytes);
            });
          }
          names.push(basename(path));
        }
        return names;
      }),

    clipArtRename: (_caller, category, from, to) =>
      change(async () => {
        const path = await picturePath(category, from);
        // "Plan 2.5" and "M. Dupont" have none.
        const hasExtension = /\.[a-z][a-z\d]{0,4}$/i.test(to);
        const name = libraryName(hasExtension ? to : to + extname(path));
        if (!isPicture(name)) throw new Error(t('Le nouveau nom doit garder l’extension de l’image'));
        await move(path, join(path, '..', name));
        return name;
      }),

    clipArtDelete: (_caller, category, name) =>
      change(async () => {
        const path = await placeOf(await categoryFolder(category), name);
        if (isPicture(path)) await rm(path, { force: true });
      }),

    clipArtCategory: (_caller, action, name, to) =>
      change(async () => {
        const folder = await categoryFolder(name);
        if (action === 'create') await mkdir(folder, { recursive: true });
        if (action === 'rename') await move(folder, join(library, libraryName(to)));
        if (action === 'delete') await removeCategory(folder);
      }),
  };
}

/** What the user has put there himself may have a name that the program would not give. */
async function placeOf(folder: string, name: string) {
  const own = join(folder, name);
  return nameAlone(name) === name && (await look(own)) ? own : join(folder, libraryName(name));
}

async function picturesIn(folder: string): Promise<ClipArtItem[]> {
  // A folder that can't be read hides no other.
  const names = (await readdir(folder).catch(() => [])).filter(isPicture).sort(byText);
  const found = await Promise.all(names.map(name => look(join(folder, name))));
  return names.flatMap((name, index) => {
    const file = found[index];
    return file?.isFile() ? [{ category: basename(folder), name, size: Number(file.size) }] : [];
  });
}

async function write(path: string, bytes: Uint8Array) {
  try {
    await writeProduced(path, bytes);
  } catch (error) {
    throw new Error(writeErrorMessage(error, path), { cause: error });
  }
}

/** Replaces nothing. To Windows, a name in other letters of the same word is the same. */
async function move(from: string, to: string) {
  const [moved, there] = await Promise.all([look(from), look(to)]);
  const isItself = there?.ino === moved?.ino && from.toLowerCase() === to.toLowerCase();
  if (there && !isItself) throw taken(to);
  await rename(from, to);
}

/** Deletes the pictures of a category. Other files stay, and the folder with them. */
async function removeCategory(folder: string) {
  for (const { name } of await picturesIn(folder)) await rm(join(folder, name), { force: true });
  const left = await readdir(folder).catch(() => undefined);
  if (left?.length === 0) await rmdir(folder);
}

const taken = (path: string) => new Error(t('« {name} » existe déjà ici.', { name: basename(path) }));

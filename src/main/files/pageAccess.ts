// Pages name the paths that they read and write. Should a document ever take over its page, the account of its user stays
// out of reach: programs, settings, and the profile with its secrets.
import { open, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { IMAGE_EXTENSIONS } from '../../core/creation/fileKinds';
import { extensionOf, isBlockedType } from '../../core/document/canOpenAttachment';
import { INDEX_EXTENSION } from '../../core/search/textIndex/indexPaths';
import { fileName } from '../../shared/fileName';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { profileFolder } from '../profile';
import { programFolder } from '../programFile';
import { systemFiles } from '../saving/fileOps';
import { codeOf } from '../saving/writeError';

const isWindows = process.platform === 'win32';

/** Files that no program runs, nor takes its settings from. */
const DOCUMENTS: readonly string[] = ['pdf', ...IMAGE_EXTENSIONS, 'pfx', 'p12', INDEX_EXTENSION];
/** What documents are exported to. As attachments, such files may not be opened at a click. */
const EXPORTS: readonly string[] = ['htm', 'html', 'svg'];
/** A script, and the programs of Linux and of Windows. */
const PROGRAM_START = /^(?:#!|\x7fELF|MZ)/;

/** The way to the first hidden file or folder. Windows has a place of its own for what programs keep. */
const SETTINGS = isWindows ? /^.*?\\(?:\.[^\\]+|ProgramData(?=\\)|AppData(?=\\)(?!\\Local\\Temp\\))/i : /^.*?\/\.[^/]+/;
/** At each log-on Windows opens what lies there, documents too. */
const STARTUP = /\\Start Menu\\Programs\\Startup\\/i;

/** Where each path really leads. It was found at once: its server may be away by the time that another file is saved. */
const opened = new Map<string, Promise<string>>();

let profilePath: Promise<string> | undefined;
const realProfile = () => (profilePath ??= realTarget(profileFolder()));

/**
 * The folder as this path spells it, if the path lies there. Windows knows it under the names of shares too, such as
 * "\\localhost\C$\Users\…": there its last two steps tell.
 */
function spelledIn(target: string, folder: string) {
  if (isInside(folder, target)) return folder;
  if (!isWindows || !target.startsWith('\\\\')) return undefined;
  const end = `\\${folder.split(sep).slice(-2).join(sep)}\\`.toLowerCase();
  const at = `${target}\\`.toLowerCase().indexOf(end);
  return at < 0 ? undefined : target.slice(0, at + end.length - 1);
}
const profileAround = async (target: string) => spelledIn(target, await realProfile());

/** Files, and folders with what is below: what the user chooses in a dialog of the core, and what pages need besides. */
export function openToPages(...paths: string[]) {
  for (const path of paths) opened.set(path, realTarget(path));
}

/** False for what is the program's own. */
export async function mayPageRead(path: string) {
  const target = await realTarget(path);
  const profile = await profileAround(target);
  return !profile || isOpened(target, profile);
}

export async function checkPageRead(path: string) {
  if (await mayPageRead(path)) return;
  const name = fileName(path);
  note('AVERT', 'protection', `${name} · lecture refusée`, path);
  throw new Error(
    t('« {name} » fait partie des données du logiciel : ouvrez-le vous-même avec Fichier › Ouvrir.', { name }),
  );
}

/** False where a page could leave a program, or change the settings of one, unless the user has chosen the place. */
export async function mayPageWrite(path: string) {
  const target = await realTarget(path);
  const settings = await settingsAround(target);
  return (await isSoundTarget(target, settings)) || isOpened(target, settings);
}

export async function checkPageWrite(path: string) {
  if (await mayPageWrite(path)) return;
  const name = fileName(path);
  note('AVERT', 'protection', `${name} · écriture refusée`, path);
  throw new Error(
    t(
      '« {name} » n’a pas été enregistré : les programmes et les dossiers de réglages sont protégés. Choisissez vous-même l’emplacement avec « Enregistrer sous ».',
      { name },
    ),
  );
}

/** The same check for files that go into one folder. Where the user has chosen it, they may have any name. */
export async function checkPageFolder(folder: string, paths: readonly string[]) {
  if (!(await isFolderOpened(folder))) await Promise.all(paths.map(checkPageWrite));
}

export async function mayPageFill(folder: string, paths: readonly string[]) {
  return (await isFolderOpened(folder)) || (await Promise.all(paths.map(mayPageWrite))).every(Boolean);
}

async function isFolderOpened(folder: string) {
  const target = await realTarget(folder);
  return isOpened(target, await settingsAround(target));
}

async function settingsAround(target: string) {
  return (await profileAround(target)) ?? spelledIn(target, programFolder) ?? SETTINGS.exec(target)?.[0];
}

async function isSoundTarget(target: string, settings: string | undefined) {
  if (await profileAround(target)) return false;
  // Windows drops dots and blanks at the end, and writes behind a colon what no folder shows.
  const name = basename(target).replace(/[. ]+$/, '');
  const type = extensionOf(name);
  if ((isBlockedType(type) && !EXPORTS.includes(type)) || (isWindows && name.includes(':'))) return false;
  if (isWindows && STARTUP.test(target)) return type === 'pdf' && (await startOf(target)) !== undefined;
  if (DOCUMENTS.includes(type)) return true;
  return !settings && !PROGRAM_START.test((await startOf(target)) ?? '');
}

/** A folder opens what is below, but for the settings that begin further down. */
async function isOpened(target: string, settings?: string) {
  const places = await Promise.all(opened.values());
  return places.some(place => isInside(place, target) && (!settings || isInside(settings, place)));
}

/** Where a path really leads. What is not there yet will lie in the real folder. */
export async function realTarget(path: string): Promise<string> {
  const whole = resolve(path);
  return realpath(whole).catch(async error => {
    if (codeOf(error) !== 'ENOENT') return whole;
    const target = await systemFiles.follow(whole);
    const folder = dirname(target);
    return folder === target ? target : join(await realTarget(folder), basename(target));
  });
}

/** The folder itself counts too. */
export function isInside(folder: string, path: string) {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** The first letters of a file; undefined for one that is missing. */
async function startOf(path: string) {
  const file = await open(path).catch(() => undefined);
  try {
    return (await file?.read({ buffer: Buffer.alloc(4) }))?.buffer.toString('latin1');
  } catch {
    // A folder, which no write replaces.
    return '';
  } finally {
    await file?.close();
  }
}

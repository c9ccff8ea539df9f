import { readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import type { DialogPlace } from '../../../bridge/dialogs';
import { inTime } from '../../files/inTime';
import { t } from '../../i18n';

type UserFolder = 'desktop' | 'documents' | 'downloads';
type UserFolders = { [Kind in UserFolder]?: string | undefined };

/** The folders that people start from, and the volumes. */
export async function findPlaces(): Promise<DialogPlace[]> {
  const home = homedir();
  const [folders, volumes] = await Promise.all([findUserFolders(), findVolumes()]);
  const named = (['desktop', 'documents', 'downloads'] as const).flatMap(kind => {
    const path = folders[kind];
    return path && path !== home ? [{ kind, name: nameOf(kind, path), path }] : [];
  });
  const there = await Promise.all(named.map(({ path }) => isFolder(path)));
  return [
    { kind: 'home', name: t('Dossier personnel'), path: home },
    ...named.filter((_, index) => there[index]),
    ...volumes.map(path => ({ kind: 'volume' as const, name: basename(path) || path, path })),
  ];
}

export async function documentsFolder(): Promise<string> {
  const { documents } = await findUserFolders();
  return documents && (await isFolder(documents)) ? documents : homedir();
}

/** In ms. One that takes longer counts as there: its server may only be slow, and the other places are waiting. */
const PATIENCE = 1000;

const isFolder = (path: string) =>
  inTime(stat(path), PATIENCE).then(
    found => found.isDirectory(),
    ({ code }) => code === 'ETIMEDOUT',
  );

/** Windows shows these folders in the user's language, but names them in English on the disk. */
function nameOf(kind: UserFolder, path: string): string {
  if (process.platform !== 'win32') return basename(path);
  return { desktop: t('Bureau'), documents: t('Documents'), downloads: t('Téléchargements') }[kind];
}

export async function findUserFolders(): Promise<UserFolders> {
  if (process.platform === 'win32') {
    const { knownFolder } = await import('../../system/windows/knownFolders');
    return {
      desktop: knownFolder('desktop'),
      documents: knownFolder('documents'),
      downloads: knownFolder('downloads'),
    };
  }
  const home = homedir();
  const usual = {
    desktop: join(home, 'Desktop'),
    documents: join(home, 'Documents'),
    downloads: join(home, 'Downloads'),
  };
  const configuration = process.env.XDG_CONFIG_HOME || join(home, '.config');
  const settings = await readFile(join(configuration, 'user-dirs.dirs'), 'utf8').catch(() => '');
  return { ...usual, ...linuxFolders(settings, home) };
}

/** From lines like `XDG_DESKTOP_DIR="$HOME/Bureau"`. */
export function linuxFolders(settings: string, home: string): UserFolders {
  const read = (name: string) => new RegExp(`^XDG_${name}_DIR="(.+)"`, 'm').exec(settings)?.[1];
  const folders = { desktop: read('DESKTOP'), documents: read('DOCUMENTS'), downloads: read('DOWNLOAD') };
  const complete = (path: string) => path.replace(/^\$HOME(?=\/|$)/, () => home).replace(/\\(.)/g, '$1');
  return Object.fromEntries(Object.entries(folders).flatMap(([kind, path]) => (path ? [[kind, complete(path)]] : [])));
}

async function findVolumes(): Promise<string[]> {
  if (process.platform === 'win32') {
    return (await import('../../system/windows/drives')).listDrives();
  }
  return mountedVolumes(await readFile('/proc/self/mounts', 'utf8').catch(() => ''));
}

/** The mount points that people know: sticks, disks and shares, not the system's own. */
export function mountedVolumes(mounts: string): string[] {
  return mounts
    .split('\n')
    .map(line =>
      (line.split(' ')[1] ?? '').replace(/\\(\d{3})/g, (_, code) => String.fromCharCode(Number.parseInt(code, 8))),
    )
    .filter(path => /^\/(media|mnt|run\/media)\/[^/]+(\/[^/]+)?$/.test(path));
}

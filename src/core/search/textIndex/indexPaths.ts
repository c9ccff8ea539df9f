// A named index notes what lies under its own folder by relative paths: both can then move together.
import { folderOf, pathIn } from '../../../shared/fileName';
import { pathKey } from '../../../shared/pathKey';

export const INDEX_EXTENSION = 'oxindex';

/** The one of the workstation has no location. */
export const WORKSTATION_INDEX = '';

/** The folder to which its paths are relative; none for the index of the workstation. */
export const baseOf = (location: string) => (location === WORKSTATION_INDEX ? '' : folderOf(location));

const withoutEnd = (folder: string) => folder.replace(/[\\/]+$/, '');

/** A relative one never begins with a separator. */
export const isAbsolutePath = (path: string) => /^([a-z]:)?[\\/]/i.test(path);

export function toIndexPath(path: string, base: string): string {
  const folder = withoutEnd(base);
  if (!folder || !pathKey(path).startsWith(pathKey(folder))) return path;
  const rest = path.slice(folder.length);
  if (!rest) return '.';
  return /^[\\/]./.test(rest) ? rest.slice(1).replaceAll('\\', '/') : path;
}

export function fromIndexPath(path: string, base: string): string {
  if (!base || isAbsolutePath(path)) return path;
  const folder = withoutEnd(base);
  if (path === '.') return folder;
  const whole = pathIn(folder, path);
  return folder.includes('/') ? whole : whole.replaceAll('/', '\\');
}

/** Whether a path is that of the folder, or of something in it. */
export function isUnder(path: string, folder: string) {
  const [inside, around] = [pathKey(withoutEnd(path)), pathKey(withoutEnd(folder))];
  return !!around && (inside === around || (inside.startsWith(around) && /[\\/]/.test(inside.charAt(around.length))));
}

import { folderOf } from '../../shared/fileName';

const FOLDERS = /[^\\/]+/g;

/** The end of a file's folder that tells it from others of the same name; undefined where it lies beside one of them. */
export function folderApart(location: string, others: readonly string[]): string | undefined {
  const [own, ...rest] = [location, ...others].map(path => folderOf(path).match(FOLDERS) ?? []);
  const separator = location.includes('\\') ? '\\' : '/';
  const end = (folders: readonly string[] = [], count: number) => folders.slice(-count).join(separator);
  return own?.map((_, at) => end(own, at + 1)).find((shown, at) => rest.every(other => end(other, at + 1) !== shown));
}

// The files of the dialog. Each function gives a new list.
import type { BatchRange } from '../../../core/batch/range';
import { pathKey } from '../../../shared/pathKey';
import type { BatchFile } from '../../pdf/batch/runBatch';

export type ListedFile = Omit<BatchFile, 'range'>;

export interface FileList {
  /** In the order in which they are worked on. */
  files: readonly ListedFile[];
  /** By `keyOf`, as all that is known of a file: one that comes back finds it again. */
  checked: ReadonlySet<string>;
  ranges: ReadonlyMap<string, BatchRange>;
  selected: string | undefined;
  /** Where those lie that have been worked on and are no longer in the list, and what they have become. */
  former: readonly string[];
}

export const NO_FILES: FileList = {
  files: [],
  checked: new Set(),
  ranges: new Map(),
  selected: undefined,
  former: [],
};

export const keyOf = ({ location, inside }: ListedFile) => (inside === undefined ? location : `${location}|${inside}`);

/** At the end, each once and checked. The first new one is selected, so that the user sees where they are. */
export function withFiles(list: FileList, added: readonly ListedFile[]): FileList {
  const known = new Set(list.files.map(file => pathKey(keyOf(file))));
  const fresh = added.filter(file => {
    const key = pathKey(keyOf(file));
    return !known.has(key) && known.add(key);
  });
  return {
    ...list,
    files: [...list.files, ...fresh],
    checked: new Set([...list.checked, ...fresh.map(keyOf)]),
    selected: fresh.map(keyOf)[0] ?? list.selected,
  };
}

/** The file that takes the place of the selected one is selected. */
export function without(list: FileList, isUnwanted: (key: string) => boolean): FileList {
  const keys = list.files.map(keyOf);
  const at = keys.indexOf(list.selected ?? '');
  const isKept = (key: string) => !isUnwanted(key);
  return {
    ...list,
    files: list.files.filter(file => isKept(keyOf(file))),
    selected: keys.slice(Math.max(at, 0)).find(isKept) ?? keys.findLast(isKept),
  };
}

export function moved(list: FileList, key: string, by: 1 | -1): FileList {
  const at = list.files.findIndex(file => keyOf(file) === key);
  const [file, other] = [list.files[at], list.files[at + by]];
  return file && other ? { ...list, files: list.files.with(at, other).with(at + by, file) } : list;
}

/** Puts a file where another one is, which makes room. */
export function movedTo(list: FileList, key: string, targetKey: string): FileList {
  const keys = list.files.map(keyOf);
  const [from, to] = [keys.indexOf(key), keys.indexOf(targetKey)];
  const file = list.files[from];
  return file && to >= 0 ? { ...list, files: list.files.toSpliced(from, 1).toSpliced(to, 0, file) } : list;
}

export function withCheck(list: FileList, key: string, isChecked: boolean): FileList {
  const checked = new Set(list.checked);
  if (isChecked) checked.add(key);
  else checked.delete(key);
  return { ...list, checked };
}

export const withAllChecked = (list: FileList, areChecked: boolean): FileList => ({
  ...list,
  checked: new Set(areChecked ? list.files.map(keyOf) : []),
});

export function withRange(list: FileList, key: string, range: BatchRange | undefined): FileList {
  const ranges = new Map(list.ranges);
  if (range) ranges.set(key, range);
  else ranges.delete(key);
  return { ...list, ranges };
}

export const chosenFiles = ({ files, checked }: Pick<FileList, 'files' | 'checked'>) =>
  files.filter(file => checked.has(keyOf(file)));

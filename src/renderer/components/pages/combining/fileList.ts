// The list of the dialog. Each function that changes it gives a new one, for what is learnt of a file arrives while others change it.
import { rangeError } from '../../../../core/pages/parsePageRange';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { byText } from '../../../../shared/byText';
import { folderOf, withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import type { FileFacts } from '../../files/incoming/fileFacts';
import type { CombineItem } from './combineChoice';

export interface ListedFile extends CombineItem, Omit<FileFacts, 'parts'> {
  /** What it is is known. */
  isRead?: boolean;
  /** The file becomes a PDF when the files are combined. Until then nothing is known of its pages. */
  toConvert?: boolean;
  /** In which state of the file its pages were chosen. */
  version?: FileVersion | undefined;
}

export interface FileList {
  files: readonly ListedFile[];
  /** The key of the file whose pages are shown. */
  selected?: string | undefined;
}

export type NewFile = Omit<CombineItem, 'key' | 'range'>;

let lastKey = 0;
const listed = (file: NewFile): ListedFile => ({ ...file, key: `c${++lastKey}`, range: '' });

export function withFiles({ files }: FileList, added: readonly NewFile[]): FileList {
  const items = added.map(listed);
  return { files: [...files, ...items], selected: items[0]?.key };
}

export const withChange = (list: FileList, key: string, change: Partial<ListedFile>): FileList => ({
  ...list,
  files: list.files.map(file => (file.key === key ? { ...file, ...change } : file)),
});

/** A portfolio gives its place to the PDFs attached to it, which lie in a folder of its name. */
export function withFacts(list: FileList, key: string, { parts, ...facts }: FileFacts): FileList {
  const at = list.files.findIndex(file => file.key === key);
  const cover = list.files[at];
  if (!cover || !parts) return withChange(list, key, { ...facts, isRead: true });
  const within = (folder?: string) => [cover.folder, withoutPdf(cover.name), folder].filter(Boolean).join('/');
  const items = parts.map(({ name, bytes, folder }) => listed({ name, file: { name, bytes }, folder: within(folder) }));
  return {
    files: list.files.toSpliced(at, 1, ...items),
    selected: list.selected === key ? items[0]?.key : list.selected,
  };
}

/** The file that takes its place is selected, so that several can go one after the other. */
export function without({ files, selected }: FileList, isUnwanted: (file: ListedFile) => boolean): FileList {
  const kept = files.filter(file => !isUnwanted(file));
  if (kept.some(file => file.key === selected)) return { files: kept, selected };
  const at = files.findIndex(file => file.key === selected);
  const next = files.slice(at).find(file => !isUnwanted(file)) ?? kept.at(-1);
  return { files: kept, selected: at < 0 ? undefined : next?.key };
}

export function stepped(list: FileList, step: 1 | -1): FileList {
  const at = list.files.findIndex(file => file.key === list.selected);
  const [file, other] = [list.files[at], list.files[at + step]];
  return file && other ? { ...list, files: list.files.with(at, other).with(at + step, file) } : list;
}

/** To the place just before another file, or to the end. */
export function movedBefore(list: FileList, key: string, targetKey?: string): FileList {
  const file = list.files.find(file => file.key === key);
  if (!file || key === targetKey) return list;
  const others = list.files.filter(other => other !== file);
  const at = targetKey === undefined ? others.length : others.findIndex(({ key }) => key === targetKey);
  return at < 0 ? list : { ...list, files: others.toSpliced(at, 0, file) };
}

export const sorted = (list: FileList, direction: 1 | -1): FileList => ({
  ...list,
  files: list.files.toSorted((a, b) => direction * byText(a.name, b.name)),
});

export function firstFolder(files: readonly ListedFile[]) {
  const location = files.find(file => file.location)?.location;
  return location && folderOf(location);
}

/** In what is typed of its pages. */
export const wrongPages = ({ range, pages }: ListedFile) => rangeError(range, pages);

/** What is wrong with a file, to be said beside it. */
export const troubleOf = (file: ListedFile) => (file.damage ? t(file.damage) : wrongPages(file)) ?? undefined;

/** Why the files can't be combined yet. */
export function refusalOf(
  files: readonly ListedFile[],
  { isReading, isPlaced }: { isReading: boolean; isPlaced: boolean },
) {
  if (files.length === 0) return t('Ajoutez des fichiers.');
  if (isReading) return t('Lecture des porte-documents…');
  if (files.some(({ damage }) => damage)) return t('Retirez les fichiers illisibles.');
  const wrong = files.find(wrongPages);
  if (wrong) return t('« {name} » : {error}', { name: wrong.name, error: wrongPages(wrong) ?? '' });
  return !isPlaced && t('Choisissez le dossier de destination.');
}

const MOST_NAMES = 20;

export function namesOf(files: readonly ListedFile[]) {
  const names = files.map(({ name }) => name);
  const others = names.splice(MOST_NAMES).length;
  return names.join(', ') + (others ? ` ${t('… et {n} autre(s)', { n: others })}` : '');
}

import type { FolderEntry } from '../../../bridge/dialogs';
import type { FileFacts, FileFilter } from '../../../bridge/files';
import { stemOf } from '../../../shared/extensions';
import { scaleSize } from '../../../shared/quantities';
import { plain } from '../../../shared/withoutAccents';

export interface Sort {
  by: 'name' | 'modified' | 'size';
  descending: boolean;
}

/** Folders first; what is equal stands in the order of the names, where "Page 2" comes before "Page 10". */
export function sorted(
  entries: readonly FolderEntry[],
  { by, descending }: Sort,
  facts: ReadonlyMap<string, FileFacts | null>,
  locale: string,
): FolderEntry[] {
  const names = new Intl.Collator(locale, { numeric: true });
  const direction = descending ? -1 : 1;
  const fact = ({ name }: FolderEntry) => (by === 'name' ? 0 : (facts.get(name)?.[by] ?? 0));
  return entries.toSorted(
    (a, b) =>
      Number(b.folder) - Number(a.folder) ||
      direction * (fact(a) - fact(b)) ||
      (by === 'name' ? direction : 1) * names.compare(a.name, b.name),
  );
}

/** The next entry that starts with the letters typed; the same letter again and again goes through all that have it. */
export function findByLetters(entries: readonly FolderEntry[], typed: string, current: number): number {
  const letters = plain(typed);
  const same = [...letters].every(letter => letter === letters[0]);
  const wanted = same ? letters.slice(0, 1) : letters;
  for (let step = same ? 1 : 0; step <= entries.length; step++) {
    const position = (current + step) % entries.length;
    if (plain(entries[position]?.name ?? '').startsWith(wanted)) return position;
  }
  return -1;
}

/** Whether a sign typed in the list begins a path, as no name does: behind a letter, the colon makes it that of a drive. */
export const beginsPath = (sign: string, typed: string) =>
  ['/', '~', '\\'].includes(sign) || (sign === ':' && /^[a-z]$/i.test(typed));

/** What stands in the name field: one name, or several in quotation marks. */
export function namesIn(typed: string): string[] {
  const text = typed.trim();
  if (!/^("[^"]+"\s*)+$/.test(text)) return text ? [text] : [];
  return [...text.matchAll(/"([^"]+)"/g)].map(([, name = '']) => name);
}
export const asTyped = (names: readonly string[]) =>
  names.length > 1 ? names.map(name => `"${name}"`).join(' ') : (names[0] ?? '');

/** Who types the extension himself leaves the proposed one behind it: that goes. */
export function withOneExtension(name: string, caret: number, filters: readonly FileFilter[]): string {
  const typed = name.slice(0, caret);
  const left = name.slice(caret);
  const isExtension = left.startsWith('.') && stemOf(`x${left}`, filters) === 'x';
  return isExtension && stemOf(typed, filters) !== typed ? typed : name;
}

/** "812 o", "45 Ko", "2,3 Mo", with the units and the numbers of a language. */
export function readableSize(bytes: number, units: readonly string[], locale: string): string {
  const { size, unit, decimals } = scaleSize(bytes);
  const number = size.toLocaleString(locale, { minimumFractionDigits: decimals, maximumFractionDigits: decimals });
  return `${number} ${units[unit]}`;
}

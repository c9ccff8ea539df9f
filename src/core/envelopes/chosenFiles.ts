import { freeNames } from '../document/attachment';
import { sameBytes } from '../pdf/strings';

/** What the user puts into an envelope. */
export interface ChosenFile {
  id: string;
  name: string;
  /** Absent for one that lies on no disk. */
  location?: string | undefined;
  /** Within the portfolio. */
  folder?: string | undefined;
  bytes: Uint8Array;
  /** A PDF that is encrypted, and stays so. */
  isLocked?: boolean;
}

/**
 * A file that is chosen again comes as it is now. Others of the same name stay beside it, unless they hold the same.
 */
export function withChosen(list: readonly ChosenFile[], added: readonly ChosenFile[]): ChosenFile[] {
  const files = [...list];
  for (const file of added) {
    const at = files.findIndex(other => isAgain(other, file));
    const { id } = files[at] ?? file;
    files.splice(at < 0 ? files.length : at, 1, { ...file, id });
  }
  return files;
}

const isAgain = (other: ChosenFile, { name, location, folder, bytes }: ChosenFile) =>
  (location !== undefined && other.location === location) ||
  (other.name === name && other.folder === folder && sameBytes(other.bytes, bytes));

/** As the envelope has them: no two alike, but for those in different folders of the standard. */
export function withFreeNames<File extends Pick<ChosenFile, 'name' | 'folder'>>(
  files: readonly File[],
  inFolders: boolean,
): File[] {
  const namers = new Map<string, (name: string) => string>();
  return files.map(file => {
    const place = (inFolders && file.folder) || '';
    const freeName = namers.get(place) ?? freeNames();
    namers.set(place, freeName);
    return { ...file, name: freeName(file.name) };
  });
}

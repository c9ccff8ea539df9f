// The folders of a portfolio are paths, such as "Devis/2024". That of the root is empty.
import { byText } from '../../shared/byText';
import { type Attachment, childPath, type FileFacts } from '../document/attachment';
import { t } from '../i18n';

export const parentPath = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')));
export const lastName = (path: string) => path.slice(path.lastIndexOf('/') + 1);

/** The given folders, those of the files and all above them, sorted. */
export function knownFolders(attachments: readonly FileFacts[], folders: readonly string[] = []): string[] {
  const known = new Set<string>();
  for (const folder of [...folders, ...attachments.map(attachment => attachment.folder ?? '')]) {
    let path = '';
    for (const name of folder.split('/').filter(Boolean)) {
      path = childPath(path, name);
      known.add(path);
    }
  }
  return [...known].sort(byText);
}

/** The names of the folders, and the files, that lie directly in one. */
export const folderContents = <File extends FileFacts>(
  attachments: readonly File[],
  folders: readonly string[] | undefined,
  path: string,
) => ({
  folders: knownFolders(attachments, folders)
    .filter(folder => parentPath(folder) === path)
    .map(lastName),
  files: attachments.filter(attachment => (attachment.folder ?? '') === path),
});

/** How many files each folder holds, at any depth. */
export function fileCounts(attachments: readonly FileFacts[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { folder = '' } of attachments)
    for (let path = folder; path; path = parentPath(path)) counts.set(path, (counts.get(path) ?? 0) + 1);
  return counts;
}

/** Or deeper within it. All are within the root. */
export const isInFolder = (folder: string | undefined, path: string) =>
  `${folder ?? ''}/`.startsWith(path ? `${path}/` : '');

/** With all that is in it. */
export function removeFolder<File extends FileFacts>(
  attachments: readonly File[],
  folders: readonly string[],
  path: string,
) {
  const stays = (folder?: string) => !isInFolder(folder, path);
  return { attachments: attachments.filter(attachment => stays(attachment.folder)), folders: folders.filter(stays) };
}

/** Where a file of the disk goes when a folder above it is added. */
export function folderUnder(chosenFolder: string, location: string): string {
  const stepsOf = (path: string) => path.split(/[\\/]+/).filter(Boolean);
  const [chosen, steps] = [stepsOf(chosenFolder), stepsOf(location).slice(0, -1)];
  const isBelow = chosen.every((step, index) => step.toLowerCase() === steps[index]?.toLowerCase());
  return isBelow ? steps.slice(chosen.length).join('/') : '';
}

const FORBIDDEN = [...'\\/:*?"<>|'];

/** Why a name that the user has typed is refused, or null. */
export function nameError(typed: string, taken: Iterable<string>): string | null {
  const name = typed.trim();
  if (!name) return t('Donnez un nom.');
  if (/^\.\.?$/.test(name) || [...name].some(character => character < ' ' || FORBIDDEN.includes(character))) {
    return t('Ces caractères ne sont pas permis dans un nom : {characters}', { characters: FORBIDDEN.join(' ') });
  }
  const isTaken = [...taken].some(other => other.toLowerCase() === name.toLowerCase());
  return isTaken ? t('« {name} » existe déjà ici.', { name }) : null;
}

/** `id` is that of the entry. */
export function renameAttachment(
  attachments: readonly Attachment[],
  id: string,
  name: string,
): Attachment[] | { error: string } {
  const file = attachments.find(attachment => attachment.id === id);
  if (!file) return { error: t('fichier retiré du porte-documents') };
  const neighbours = attachments.filter(other => other !== file && (other.folder ?? '') === (file.folder ?? ''));
  const error = nameError(
    name,
    neighbours.map(other => other.name),
  );
  return error ? { error } : attachments.map(other => (other === file ? { ...file, name: name.trim() } : other));
}

import { fileName } from '../../shared/fileName';
import { readStoredJson, writeStoredJson } from '../state/storage/storage';

/** Where the dialogs for opening and saving start. */
export interface SaveFolder {
  /** Where the system chooses, in the folder of the document shown, or always in `folder`. */
  mode: 'windows' | 'document' | 'fixed';
  folder: string;
}

/** In the storage that all pages of the program share. */
const CHOICE = 'ostrel.dossierEnregistrement';

let documentFolder = '';
let nextOpenFolder = '';

export function loadSaveFolder(): SaveFolder {
  const { mode, folder }: Partial<SaveFolder> = Object(readStoredJson(CHOICE));
  const chosen = typeof folder === 'string' ? folder : '';
  if (mode === 'windows' || (mode === 'fixed' && chosen)) return { mode, folder: chosen };
  return { mode: 'document', folder: chosen };
}

export const saveSaveFolder = ({ mode, folder }: SaveFolder) => writeStoredJson(CHOICE, { mode, folder });

/** The path of the document shown, or of the file that it was made of. */
export function setDocumentFolder(location: string | undefined) {
  // With its last separator: "E:" alone does not name the root of a drive.
  documentFolder = location?.replace(/[^\\/]*$/, '') ?? '';
}

/** Where the next dialog for opening starts, and only that one. */
export function setNextOpenFolder(folder: string) {
  nextOpenFolder = folder;
}

/**
 * What is proposed for saving: a path, or the name alone where the system chooses the folder. Of a name that is a path,
 * the folder is left out: a file attached by a stranger would have the dialog look into his server.
 */
export function suggestedSavePath(suggested: string): string {
  const name = fileName(suggested);
  const folder = preferredFolder();
  if (!folder) return name;
  const separator = /[\\/]/.exec(folder)?.[0] ?? '/';
  return folder.replace(/[\\/]+$/, '') + separator + name;
}

/** The folder in which a file dialog begins; nothing where the system chooses. */
export function openFolder(): string | undefined {
  const folder = nextOpenFolder || preferredFolder();
  nextOpenFolder = '';
  return folder || undefined;
}

function preferredFolder(): string {
  const { mode, folder } = loadSaveFolder();
  return { windows: '', document: documentFolder, fixed: folder }[mode];
}

import type { FileFacts, FileFilter } from './files';
import { flag, given, message, number, request, text } from './member';
import type { TypedAhead } from './typedAhead';

/** Between the pages of the system dialogs and the core; no part of `desktop`. Other pages get no answer. */
export const dialogMembers = {
  /** The page is drawn and needs this room, width and height: its window appears. */
  dialogDrawn: message(number, number),
  cancelDialog: message(),
};

export interface MessageQuestion {
  /** The language of the texts, as `Intl` names it. */
  locale: string;
  kind: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** The button that has the keyboard first. */
  main: number;
  /** The button that Escape stands for. */
  cancel: number;
}

export const messageBoxMembers = {
  messageQuestion: request().answers<MessageQuestion>(),
  /** The button's position. */
  pressButton: message(number),
};

export interface FileQuestion {
  locale: string;
  purpose: 'open' | 'save' | 'folder';
  title: string;
  /** Several files can be chosen. */
  several: boolean;
  /** The name proposed for saving. */
  name: string;
  filters: FileFilter[];
  texts: FileDialogTexts;
}
export interface FileDialogTexts {
  accept: string;
  enter: string;
  cancel: string;
  back: string;
  up: string;
  path: string;
  places: string;
  nameLabel: string;
  filterLabel: string;
  nameColumn: string;
  dateColumn: string;
  sizeColumn: string;
  newFolder: string;
  newFolderName: string;
  create: string;
  empty: string;
  noMatch: string;
  reading: string;
  /** Units of size, each 1024 times the one before. */
  sizeUnits: string[];
}

export interface DialogPlace {
  kind: 'home' | 'desktop' | 'documents' | 'downloads' | 'volume';
  name: string;
  path: string;
}
export interface FolderEntry {
  name: string;
  folder: boolean;
}
export interface FolderContents {
  path: string;
  /** The folders on the way to this one, from the root on; the last is the folder itself. */
  way: { name: string; path: string }[];
  /** In no order. */
  entries: FolderEntry[];
}

export const fileDialogMembers = {
  fileQuestion: request().answers<FileQuestion>(),
  /** Once the dialog has the keyboard: what was typed for it before, which only it gets. */
  typedBefore: request().answers<TypedAhead | null>(),
  filePlaces: request().answers<DialogPlace[]>(),
  startFolder: request().answers<FolderContents>(),
  /** the folder shown, a path as typed */
  enterFolder: request(text(), text()).answers<FolderContents>(),
  /** folder, names in it → facts of each, or null */
  entryFacts: request(text(), given<string[]>()).answers<(FileFacts | null)[]>(),
  /** the folder shown, name → the new folder */
  createFolder: request(text(), text()).answers<FolderContents>(),
  /**
   * the folder shown, names or paths, position of the filter, whether by Enter among what was typed before → a folder to
   * show instead, or null when that is the answer or the user thinks again
   */
  chooseFiles: request(text(), given<string[]>(), number, flag).answers<FolderContents | null>(),
};

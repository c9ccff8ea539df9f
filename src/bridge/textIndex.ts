import type { FileVersion } from '../core/saving/fileVersion';
import type { Listing } from '../core/search/textIndex/indexChanges';
import { listOf, path, request, text } from './member';

/** An index is saved like any other file, in place of this version alone. */
export interface IndexFile {
  path: string;
  /** For its content; null where there is no index of the workstation yet. */
  token: string | null;
  version: FileVersion;
}

export const textIndexMembers = {
  /** location, empty for the index of the workstation */
  textIndexLoad: request(path).answers<IndexFile>(),
  /** token → the next part of the content; empty at its end. Whole, it would hold up the page */
  textIndexPart: request(text()).answers<Uint8Array>(),
  /** folder, folders left out → its PDF files, with those of its subfolders */
  textIndexList: request(path, listOf(path)).answers<Listing>(),
  /** "create", or else one that exists → path, or null when cancelled */
  textIndexPick: request(text()).answers<string | null>(),
};

import type { FileVersion } from '../core/saving/fileVersion';
import type { Listing } from '../core/search/textIndex/indexChanges';
import { listOf, path, request, text } from './member';

/** An index is saved like any other file, in place of this version alone. */
export interface IndexFile {
  path: string;
  /** Null where there is no index of the workstation yet. */
  bytes: Uint8Array | null;
  version: FileVersion;
}

export const textIndexMembers = {
  /** location, empty for the index of the workstation */
  textIndexLoad: request(path).answers<IndexFile>(),
  /** folder, folders left out → its PDF files, with those of its subfolders */
  textIndexList: request(path, listOf(path)).answers<Listing>(),
  /** "create", or else one that exists → path, or null when cancelled */
  textIndexPick: request(text()).answers<string | null>(),
};

import type { ReadFile } from './files';
import { flag, given, listOf, path, request, text } from './member';

/** A file in "Traités" that was not converted. */
export interface FailedFile {
  /** Before it was moved. */
  name: string;
  location: string;
  reason: string;
}

export interface Arrivals {
  /** Files that nobody is writing any more. A watch hears of each once. */
  arrived: string[];
  /** Files that another program has let nobody read for a long time: they wait. A watch hears of each once. */
  barred: string[];
  /** Files that could not be moved before, and now have been. */
  moved: { from: string; to: string }[];
  /** To a new watch: what has failed lately. The page that was told of it may have gone at once. */
  failed: FailedFile[];
  /** Why the output folder takes nothing now; empty when it does, as far as is known. */
  closed: string;
}

/** What became of a file of the watched folder after its conversion. */
export type SourceEnd =
  /** In "Traités"; or where its user has put it meanwhile, who needs no other copy. */
  | { is: 'stored'; location: string }
  /** The file could not be moved. That alone is tried again. */
  | { is: 'stuck'; reason: string }
  /** The file was still being written, or can't be reached: what was made of it is gone, and it arrives again. */
  | { is: 'unfinished' }
  /** The output folder takes nothing now. The file waits where it is, and nothing of it has been written. */
  | { is: 'held'; reason: string }
  /** Another one has taken it. */
  | { is: 'gone' };

export const watchFolderMembers = {
  /** name of this watch, watched folder, output folder, extensions, with its subfolders. A new watch hears of all files. */
  findArrivals: request(text(), path, path, listOf(text()), flag).answers<Arrivals>(),
  /** file → token; null for one that is gone, or has changed since it arrived */
  beginConversion: request(path).answers<string | null>(),
  /** file → the same, unless it lies elsewhere than it seems: others may put links into the folder */
  readArrived: request(path).answers<ReadFile>(),
  /** token, folder, name, bytes → name written. Until the conversion has ended, its results go when its page does. */
  writeConverted: request(text(), path, text(), given<Uint8Array>()).answers<string>(),
  /** token, why it has failed; empty when all results are written */
  endConversion: request(text(), text()).answers<SourceEnd>(),
  /** a file that is not to be converted, or not again; whether it was */
  putAway: request(path, flag).answers<SourceEnd>(),
};

import type { Desktop } from '../../bridge/contract';
import type { IndexFile } from '../../bridge/textIndex';
import { sendDocument } from './saving';

/** The files of text indexes. The location of the workstation's is empty. */
export const textIndexServices = (desktop: Desktop) => ({
  load: (location: string) => desktop.textIndexLoad(location),
  /** Returns what the file is now. It fails when it is no longer the one that was read. */
  save: ({ path, version }: Pick<IndexFile, 'path' | 'version'>, bytes: Uint8Array) =>
    sendDocument(desktop, path, bytes, { expected: version }),
  /** The PDF files below a folder, but for those in the excluded ones. */
  list: (folder: string, excluded: readonly string[]) => desktop.textIndexList(folder, [...excluded]),
  /** Null when the user cancels. */
  pick: (mode: 'create' | 'open') => desktop.textIndexPick(mode),
});

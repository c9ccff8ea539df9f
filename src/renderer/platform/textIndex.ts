import type { Desktop } from '../../bridge/contract';
import type { IndexFile } from '../../bridge/textIndex';
import { sendDocument } from './saving';

async function* partsOf(desktop: Desktop, token: string | null) {
  if (token === null) return;
  for (let part = await desktop.textIndexPart(token); part.length; part = await desktop.textIndexPart(token))
    yield part;
}

/** The files of text indexes. The location of the workstation's is empty. */
export const textIndexServices = (desktop: Desktop) => ({
  async load(location: string) {
    const { token, ...file } = await desktop.textIndexLoad(location);
    return { ...file, isNew: token === null, parts: partsOf(desktop, token) };
  },
  /** Returns what the file is now. It fails when it is no longer the one that was read. */
  save: ({ path, version }: Pick<IndexFile, 'path' | 'version'>, bytes: Uint8Array) =>
    sendDocument(desktop, path, bytes, { expected: version }),
  /** The PDF files below a folder, but for those in the excluded ones. */
  list: (folder: string, excluded: readonly string[]) => desktop.textIndexList(folder, [...excluded]),
  /** Null when the user cancels. */
  pick: (mode: 'create' | 'open') => desktop.textIndexPick(mode),
});

import type { PageRef } from '../../../../core/document/pageRef';
import type { OpenedSource } from '../../../pdf/openSource';
import type { ActionWindow } from '../../../window/appWindow';

export interface PartToSave {
  /** With its ".pdf", and perhaps with folders: "Partie I/Chapitre 2.pdf". */
  name: string;
  pages: readonly PageRef[];
  /** The document's title, for a file that has none. */
  title: string;
}

export interface SavePartsOptions {
  /** Of the question for the folder. */
  title: string;
  parts: readonly PartToSave[];
  /** Further files, such as an index. */
  more?: readonly { name: string; bytes: Uint8Array }[];
  /** Another opened file instead of the document. Its parts are not protected. */
  from?: Pick<OpenedSource, 'source' | 'pages' | 'extras'>;
  signal?: AbortSignal;
}

/** Writes many files of the document's pages into a folder that the user picks first; null when he picks none. */
export async function saveParts(_app: ActionWindow, _options: SavePartsOptions): Promise<string | null> {
  throw new Error('not yet');
}

import type { BinaryId } from './binaries';

/** What is told of an embedded file. */
export interface FileFacts {
  name: string;
  description?: string;
  mimeType?: string;
  /** In a portfolio, such as "Devis/2024"; absent at its root. */
  folder?: string;
  /** ISO texts. */
  modified?: string;
  created?: string;
  /** In bytes. Absent when its file does not tell, and it would take long to find out. */
  size?: number;
  /** As it is stored, for one that was read from a file. */
  compressedSize?: number;
  /** Those of a portfolio's own columns, by their keys. Dates are PDF dates. */
  values?: Readonly<Record<string, string | number>>;
}

export interface EmbeddedFile extends FileFacts {
  bytes: Uint8Array;
}

/**
 * An entry in a document's list of embedded files. It says where their bytes are, and holds none: the list goes to workers
 * and other windows again and again.
 */
export interface Attachment extends FileFacts {
  /** Names the entry: several files may have one name. */
  id: string;
  content: StoredPlace | BinaryId;
}

/** The contents of those that the user has added. */
export const addedContents = (attachments: readonly Attachment[] = []): BinaryId[] =>
  attachments.flatMap(({ content }) => (typeof content === 'string' ? content : []));

/** In an opened file: the place of the entry in its tree, from 0. */
export interface StoredPlace {
  sourceId: string;
  rank: number;
}

/** The id of an entry that came with a file. */
export const storedId = ({ sourceId, rank }: StoredPlace) => `${sourceId} ${rank}`;

/** The column of a portfolio, and the entry of a file's collection item, that holds its folder. */
export const FOLDER_FIELD = 'OPdfFolder';

export const childPath = (path: string | undefined, name: string) => (path ? `${path}/${name}` : name);

/** Where it is in a portfolio, which so names the file that it shows first. Two entries may share it. */
export const attachmentId = ({ folder, name }: Pick<FileFacts, 'folder' | 'name'>) => childPath(folder, name);

/** Hands out names that differ in more than case: "devis.pdf", then "devis (2).pdf". */
export function freeNames(used: Iterable<string> = []) {
  const taken = new Set(Array.from(used, name => name.toLowerCase()));
  return (name: string) => {
    const dot = name.lastIndexOf('.') > 0 ? name.lastIndexOf('.') : name.length;
    let free = name;
    for (let number = 2; taken.has(free.toLowerCase()); number++) {
      free = `${name.slice(0, dot)} (${number})${name.slice(dot)}`;
    }
    taken.add(free.toLowerCase());
    return free;
  };
}

export const uniqueAttachmentName = (name: string, used: Iterable<string>) => freeNames(used)(name);

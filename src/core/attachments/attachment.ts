/** A file embedded in the document. */
export interface Attachment {
  name: string;
  bytes: Uint8Array;
  description?: string;
  mimeType?: string;
  /** In a portfolio, such as "Devis/2024"; absent at its root. */
  folder?: string;
  /** ISO texts. */
  modified?: string;
  created?: string;
  /** As it is stored, for one that was read from a file. */
  compressedSize?: number;
  /** Those of a portfolio's own columns, by their keys. Dates are PDF dates. */
  values?: Readonly<Record<string, string | number>>;
}

/** The column of a portfolio, and the entry of a file's collection item, that holds its folder. */
export const FOLDER_FIELD = 'OPdfFolder';

export const childPath = (path: string | undefined, name: string) => (path ? `${path}/${name}` : name);

export const attachmentId = ({ folder, name }: Pick<Attachment, 'folder' | 'name'>) => childPath(folder, name);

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

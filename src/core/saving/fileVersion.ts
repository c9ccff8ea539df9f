/**
 * One state of a file on the disk. The core makes it when it reads or writes the file, and knows by it later whether
 * anybody else has written. Pages and recovery copies only keep it.
 */
export interface FileVersion {
  /** The file system that its folder is on. */
  device: string;
  /** In bytes; null where there was no file. */
  size: number | null;
  /** The dates of the file and its number. Absent where they can't tell it from a state that follows at once. */
  stamp?: string;
  /** Of the content, where that was read or written. */
  checksum?: number;
}

/** Bytes with which a file on the disk begins, as long as it is in this state: a page need not send them to the core. */
export interface StoredBytes {
  location: string;
  version: FileVersion;
  length: number;
}

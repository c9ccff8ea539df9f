/** An open file of the safe write. Positions are counted from the beginning of the file. */
export interface WritableFile {
  /** The number of bytes written, which may be fewer than given. */
  write(bytes: Uint8Array, position: number): Promise<number>;
  /** The number of bytes read into the buffer. */
  read(buffer: Uint8Array, position: number): Promise<number>;
  flush(): Promise<void>;
  truncate(size: number): Promise<void>;
  close(): Promise<void>;
}

/** Every file operation of the safe write, so that tests can play a full disk, a lock or a lost server. */
export interface FileOps {
  /** A new file; fails when the name exists. */
  create(path: string): Promise<WritableFile>;
  /** An existing file, for reading and writing, with its content. */
  change(path: string): Promise<WritableFile>;
  read(path: string): Promise<WritableFile>;
  stat(path: string): Promise<{ size: number; isFolder: boolean; mode: number }>;
  /** Replaces the destination. */
  rename(from: string, to: string): Promise<void>;
  unlink(path: string): Promise<void>;
  /** Replaces the destination. */
  copy(from: string, to: string): Promise<void>;
  /** With its missing parents. */
  makeFolder(path: string): Promise<void>;
}

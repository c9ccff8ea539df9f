import type { DocumentSecurity } from '../../../core/protection/security';

/** A PDF between two steps of a batch. */
export interface FileInWork {
  name: string;
  bytes: Uint8Array;
  /** Opens it. */
  password?: string | undefined;
  /**
   * The protection with which the file came, once a step has written it without: the result gets it again. Null for a
   * file that came without any; absent until it has been opened.
   */
  security?: DocumentSecurity | null;
  /** A step has put headers or watermarks on it, which stay beside those of the next ones. */
  isDecorated?: boolean;
  /** What redactions of these steps have taken out: the last one looks whether the file still says it. */
  removedTexts?: readonly string[];
}

/** Each step hears of a stop, and tells the user what it does. */
export interface FileWatch {
  signal: AbortSignal;
  onStep(text: string): void;
}

export interface ProcessWatch extends FileWatch {
  /**
   * Takes the next numbers of the batch for so many pages of the file, and answers how many pages have theirs before. It
   * may wait for other files. Unless `isAll`, more pages of the file follow.
   */
  numberPages?(pages: number, isAll?: boolean): Promise<number>;
}

/** Pages that come into every file. */
export interface BatchInsert {
  name: string;
  /** Of a PDF that anyone can open. */
  bytes: Uint8Array;
  pageCount: number;
  position: 'start' | 'end' | 'after';
  /** From 1, for "after". */
  after: number;
}

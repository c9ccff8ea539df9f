/** What came of one file of a numbering. */
export type BatesLine = { source: string } & (
  | { result: string; pages: number; first: string; last: string }
  | {
      error: string;
      /** Numbers that were given to it, and stand on no page: no other file gets them. */
      lost?: { first: string; last: string };
    }
);

export interface BatesReport {
  lines: readonly BatesLine[];
  /** That were numbered. */
  pages: number;
  first?: string;
  last?: string;
  /** Those of the results. */
  folders: readonly string[];
  /** The file that tells all this. */
  journal?: string;
  journalError?: string;
}

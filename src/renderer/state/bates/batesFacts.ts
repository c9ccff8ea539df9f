import { defineSlice } from '../../window/slices';

/** What is known of a file that is to be numbered. */
export interface BatesFacts {
  /** Its own; 0 where it can't be read. */
  pages: number;
  /** Of a portfolio, how many PDFs are in it, and how many pages these have in all. */
  portfolio?: number;
  inside?: number;
  /** Why it can't be numbered: a sentence. */
  trouble?: string;
}

/** By location. The preview has them read as long as it is shown. */
export const batesFacts = defineSlice({ known: new Map() as ReadonlyMap<string, BatesFacts> });

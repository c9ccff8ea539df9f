import type { TurnedPage } from '../../placed/placeOnSheet';
import type { Annotation } from '../annotation';
import type { MarkedWords } from './markedWords';

/** What a file of comments brings to a document. */
export interface ImportedComments {
  /** From 0. */
  byPage: ReadonlyMap<number, readonly Annotation[]>;
  imported: number;
  ignored: number;
  /** The kinds among the ignored that have no comment here, as the file names them. */
  ignoredKinds?: readonly string[];
  /** How many of the ignored are on pages that the document doesn't have. */
  outside?: number;
  /**
   * By the ids of stamps whose picture only another program's drawing can give: a PDF whose one page is that picture.
   * Until it is drawn, they are stamps of their label.
   */
  drawings?: ReadonlyMap<string, Uint8Array>;
  /** From another version of the document: what its marks lie on there, by their ids. */
  words?: ReadonlyMap<string, MarkedWords>;
  /** How the pages with comments lie in the document that they come from, by their indexes, where that is known. */
  sheets?: ReadonlyMap<number, TurnedPage>;
  /** The file is damaged or cut off: it may have held more. */
  isIncomplete?: true;
}

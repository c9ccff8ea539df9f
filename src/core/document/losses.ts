// What can go from a document on its way into the file. A stage that takes something out notes it here, whatever its
// reason; what repeats the document elsewhere asks here, and needn't know who did it.

import type { PDFDict, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';
import type { Letters } from '../redaction/fonts/forgetLetters';
import type { SilencedText } from '../redaction/silenceTitles';
import { joinLost, type LostContent, type TagChanges } from '../structure/tagChanges';

export interface Losses {
  /** Of the pages' content and comments: the structure repeats them, and leads to them by numbers. */
  tags: TagChanges;
  /** Whether comments, links or fields have gone: no element of the structure may keep them in the file. */
  annotations: boolean;
  /** Of redacted pages: bookmarks, titles and headers repeat them. */
  words: Map<PDFPage, SilencedText>;
  /** Of redacted pages and hidden layers: embedded fonts still have them. */
  letters: Letters;
  /** What a page has ceased to draw may still be among the resources of others. */
  drawings: Set<PDFRef>;
  /** By their corrected pages: pictures that had the old text, or that it could not be taken out of them. */
  scans: Map<PDFPage, readonly PDFRef[] | 'kept'>;
  /** Of comments and pages: the document may list them too. */
  files: PDFObject[];
  /** Links and bookmarks that led to pages left out: those that the user has edited are not to lead there again. */
  orphans: ReadonlySet<PDFDict>;
}

export const noLosses = (): Losses => ({
  tags: {
    pages: new Map(),
    forms: new Map(),
    rewritten: new Map(),
    reworded: new Set(),
    drawn: new Map(),
    redrawn: new Set(),
  },
  annotations: false,
  words: new Map(),
  letters: new Map(),
  drawings: new Set(),
  scans: new Map(),
  files: [],
  orphans: new Set(),
});

export const loseContent = ({ tags }: Losses, page: PDFPage, lost: LostContent) =>
  void tags.pages.set(page, joinLost(tags.pages.get(page), lost));

/** Whether the structure of a file that is otherwise whole has to hear of something. */
export const concernTags = ({ tags, annotations }: Losses) =>
  annotations || Object.values(tags).some(changes => changes.size > 0);

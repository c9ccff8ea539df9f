import type { SheetChoices } from '../../../../core/comments/summary/sheets/sheetChoices';

export type SummaryFormat = 'word' | 'text' | 'pdf';

export interface SummaryChoices extends SheetChoices {
  /** The comments that the panel lists, and no others. */
  shownOnly: boolean;
  /** Indexes from 0; null for all. */
  pages: ReadonlySet<number> | null;
  /** Notes that carry a file name it. */
  attachmentNames: boolean;
  /** Pages without comments get a sheet too. */
  includeEmpty: boolean;
}

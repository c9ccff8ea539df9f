/** How a scanned page is laid out, for whoever reads it. */
export interface OcrDetection {
  layout: 'block' | 'auto' | 'column' | 'sparse';
  /** Ruled tables are looked for: their lines are taken out first, and their text comes cell by cell. */
  tables: boolean;
}

/** Without the search for tables, whole rows of theirs are missing from the text. */
export const DEFAULT_DETECTION: OcrDetection = { layout: 'block', tables: true };

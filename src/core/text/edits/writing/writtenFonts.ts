/** How the names of the fonts begin with which the editor writes into a page: installed ones, and standard ones. */
export const WRITTEN_FONTS = { installed: 'OPdfS', standard: 'OPdfT' } as const;

/** Whether a text of a page was written by the editor, in this document or before it was saved. */
export const isWrittenHere = (fontKey: string) =>
  Object.values(WRITTEN_FONTS).some(prefix => fontKey.startsWith(prefix));

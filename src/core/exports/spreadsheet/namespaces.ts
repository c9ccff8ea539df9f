/**
 * XML namespace names for sheets and their drawings, which parsers compare character by character.
 */
export const SPREADSHEET = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
/** The prefix "xdr". */
export const SHEET_DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing';

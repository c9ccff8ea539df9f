import { type Office, openDocument } from './openDocument';

const WORD_97 = 0;
const EXCEL_97 = 56;

/** Saves a .docx document as .doc, or an .xlsx workbook as .xls. */
export const toLegacy = (kind: 'word' | 'excel', input: string, output: string, office: Office) =>
  openDocument(kind, input, office, document => {
    if (kind === 'word') {
      document.get('SaveAs2', { FileName: output, FileFormat: WORD_97, AddToRecentFiles: false });
    } else {
      document.put('CheckCompatibility', false);
      document.get('SaveAs', { Filename: output, FileFormat: EXCEL_97, AddToMru: false });
    }
  });

import { type Office, openDocument } from './openDocument';

const WORD_97 = 0;
const EXCEL_97 = 56;

/** Saves a .docx document as .doc, or an .xlsx workbook as .xls. */
export function toLegacy(target: string, input: string, output: string, office: Office) {
  if (target === 'doc') {
    openDocument('word', input, office, document =>
      document.get('SaveAs2', { FileName: output, FileFormat: WORD_97, AddToRecentFiles: false }),
    );
  } else {
    openDocument('excel', input, office, workbook => {
      workbook.put('CheckCompatibility', false);
      workbook.get('SaveAs', { Filename: output, FileFormat: EXCEL_97, AddToMru: false });
    });
  }
}

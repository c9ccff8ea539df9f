import type { OfficeKind } from '../../../../core/office/officeKind';
import type { Automation } from '../calls/automation';
import { itemsOf, type Office, openDocument } from './openDocument';

export interface PdfOrder {
  kind: OfficeKind;
  input: string;
  output: string;
  comments: boolean;
  /** 0: none, 1: of the headings, 2: those of Word. */
  bookmarks: number;
  /** Where a .docx copy goes too, or nothing. */
  docx: string;
}

const [YES, NO] = [-1, 0];

/** Answers what the core makes bookmarks of. */
export const toPdf = (order: PdfOrder, office: Office) =>
  openDocument(order.kind, order.input, office, document => MAKE[order.kind](document, order));

const MAKE: Readonly<Record<OfficeKind, (document: Automation, order: PdfOrder) => object>> = {
  word: exportText,
  excel: exportWorkbook,
  powerpoint: exportSlides,
};

const WORD = { pdf: 17, docx: 12, forPrint: 0, all: 0, withoutMarkup: 0, withMarkup: 7 };

function exportText(document: Automation, { output, comments, bookmarks, docx }: PdfOrder) {
  document.get('ExportAsFixedFormat', {
    OutputFileName: output,
    ExportFormat: WORD.pdf,
    OpenAfterExport: false,
    OptimizeFor: WORD.forPrint,
    Range: WORD.all,
    Item: comments ? WORD.withMarkup : WORD.withoutMarkup,
    IncludeDocProps: true,
    CreateBookmarks: bookmarks,
    DocStructureTags: true,
  });
  try {
    if (docx) document.get('SaveAs2', { FileName: docx, FileFormat: WORD.docx, AddToRecentFiles: false });
  } catch {
    // The PDF is there.
  }
  return {};
}

const EXCEL = { pdf: 0, standardQuality: 0, isVisible: -1, withoutComments: -4142, commentsAtEnd: 1 };

function exportWorkbook(workbook: Automation, { output, comments }: PdfOrder) {
  const wanted = comments ? EXCEL.commentsAtEnd : EXCEL.withoutComments;
  const sheets = itemsOf(workbook.get('Sheets')).map(sheet => {
    const isShown = sheet.get<number>('Visible') === EXCEL.isVisible;
    return { name: sheet.get<string>('Name'), pages: isShown ? prepareSheet(sheet, wanted) : 0 };
  });
  workbook.get('ExportAsFixedFormat', {
    Type: EXCEL.pdf,
    Filename: output,
    Quality: EXCEL.standardQuality,
    IncludeDocProperties: true,
    IgnorePrintAreas: false,
    OpenAfterPublish: false,
  });
  return { sheets };
}

/** Answers how many pages it prints. Without any printer Excel knows neither. */
function prepareSheet(sheet: Automation, comments: number) {
  try {
    const setup = sheet.get('PageSetup');
    // Each change takes Excel a while.
    if (setup.get<number>('PrintComments') !== comments) setup.put('PrintComments', comments);
    return setup.get('Pages').get<number>('Count');
  } catch {
    return 0;
  }
}

const POWERPOINT = { pdf: 2, forPrint: 2, acrossFirst: 2, slides: 1, all: 1 };

function exportSlides(presentation: Automation, { output, comments }: PdfOrder) {
  const slides = itemsOf(presentation.get('Slides'));
  const shown = slides.filter(slide => !slide.get('SlideShowTransition').get<number>('Hidden'));
  const options = presentation.get('PrintOptions');
  options.put('PrintComments', comments ? YES : NO);
  // Without a range of its own, PowerPoint refuses a call by names.
  const range = options.get('Ranges').get('Add', 1, slides.length);
  const { pdf, forPrint, acrossFirst, slides: asSlides, all } = POWERPOINT;
  const [properties, rights, tags, bitmaps] = [true, true, true, true];
  presentation.get(
    'ExportAsFixedFormat',
    ...[output, pdf, forPrint, NO, acrossFirst, asSlides, NO, range, all, '', properties, rights, tags, bitmaps, false],
  );
  return { slides: shown.map(titleOf) };
}

function titleOf(slide: Automation) {
  const shapes = slide.get('Shapes');
  if (!shapes.get<number>('HasTitle')) return '';
  return shapes.get('Title').get('TextFrame').get('TextRange').get<string>('Text');
}

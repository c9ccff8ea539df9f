// The one door to the PDF object library. Files are opened by `openPdf`, never by `PDFDocument.load`.
export * from '@cantoo/pdf-lib';

import { objectAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** The entries of a descriptor that can hold the program of its font. */
export const FONT_PROGRAMS = ['FontFile', 'FontFile2', 'FontFile3'] as const;

export const hasFontProgram = (descriptor: PDFDict | undefined) => FONT_PROGRAMS.some(key => objectAt(descriptor, key));

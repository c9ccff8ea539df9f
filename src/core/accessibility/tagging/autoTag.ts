import type { Rect } from '../../geometry/geometry';
import type { PDFDocument } from '../../pdf/pdflib';
import type { ReadingZone } from '../zones/readingZone';
import type { DrawnPicture } from './figures';
import { markContent } from './markContent';
import { writeStructure } from './writeStructure';

export interface AutoTagOptions {
  /** By page index, in the order of reading. */
  zones?: ReadonlyMap<number, readonly ReadingZone[]>;
  /** On pages without zones, tables and lists are found by the layout. */
  layout?: boolean;
  /** By page index, then by the rank of the figure. */
  altTexts?: ReadonlyMap<number, readonly string[]>;
  /** The pictures to which these ranks belonged, where some may have gone since. */
  described?: ReadonlyMap<number, readonly DrawnPicture[]>;
  /** By page index, where pictures lie that the former tags name, though their marks say that they only decorate. */
  misjudged?: ReadonlyMap<number, readonly Rect[]>;
  language?: string;
}

export interface AutoTagReport {
  paragraphs: number;
  headings: number;
  figures: number;
  figuresWithoutAlt: number;
  links: number;
  fields: number;
  annotations: number;
  tables: number;
  lists: number;
  /** Pages that stay as they are, without tags. */
  unreadablePages: number;
}

/** Tags a finished document anew, whatever tags it had. */
export async function autoTag(doc: PDFDocument, options: AutoTagOptions = {}): Promise<AutoTagReport> {
  const marked = await markContent(doc, options);
  return writeStructure(doc, marked, options);
}

import { formatExact, operator } from '../content/writeContent';
import type { Matrix, Rect, Size } from '../geometry/geometry';
import { type PDFPage, StandardFonts } from '../pdf/pdflib';
import { embedderFor } from '../pdfFonts/standardFonts';
import { toWinAnsi } from '../pdfFonts/winAnsi';
import type { Edges } from './edges';

/** A page that goes onto sheets. */
export interface PrintedPage {
  page: PDFPage;
  /** The part that is drawn, in page space. */
  box: Rect;
  /** The part that is cut out of the sheet in the end: the box without its bleed. */
  finished: Rect;
  /** Of the page itself: 0, 90, 180 or 270 degrees. */
  rotation: number;
  /** How many points one unit of page space is. */
  unit: number;
}

/** Where the finished format of a page lies on a sheet, and how much of its bleed is printed around it. */
export interface PlacedPage {
  rect: Rect;
  bleed: Edges;
}

/** One side of a sheet to print, in points. It is drawn only when it is wanted. */
export interface Face extends Size {
  /** By which the finished side is turned. */
  rotation?: number;
  /** The pages that the face may show. */
  pages: readonly PDFPage[];
  draw(sheet: Sheet): void;
}

interface SheetText {
  text: string;
  x: number;
  y: number;
  size: number;
  /** From 0, black, to 1. */
  grey: number;
}

/** What is drawn on one face, from its lower left corner. */
export class Sheet {
  /** The operators call the pages /P0, /P1 and so on, and Helvetica /F. */
  readonly content: string[] = [];
  readonly pages: PrintedPage[] = [];
  hasText = false;

  constructor(
    readonly width: number,
    readonly height: number,
  ) {}

  write(...operators: readonly string[]) {
    this.content.push(...operators);
  }

  /** `matrix` leads from page space to the sheet. */
  paint(page: PrintedPage, matrix: Matrix) {
    let index = this.pages.indexOf(page);
    if (index < 0) index = this.pages.push(page) - 1;
    this.write('q', `${matrix.map(formatExact).join(' ')} cm`, `/P${index} Do`, 'Q');
  }

  /** In Helvetica, with question marks for the letters that it doesn't have. */
  print({ text, x, y, size, grey }: SheetText) {
    this.hasText = true;
    const written = embedderFor(StandardFonts.Helvetica).encodeText(toWinAnsi(text));
    this.write('BT', operator('g', grey), `/F ${operator('Tf', size)}`, operator('Td', x, y), `${written} Tj`, 'ET');
  }
}

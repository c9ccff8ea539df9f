import type { Rect } from '../../geometry/geometry';
import type { PDFPage, PDFRef } from '../../pdf/pdflib';
import type { ReadingZone } from '../zones/readingZone';

/** A document whose content bears the numbers to which a structure can lead. */
export interface MarkedDocument {
  /** In their order. */
  pages: readonly MarkedPage[];
  /** The forms that have numbers of their own: one in another comes before it. */
  forms: readonly PDFRef[];
}

export interface MarkedPage {
  page: PDFPage;
  /** The zones of the user, or what was found by the layout. */
  zones: readonly PageZone[];
  /** In the order of the content. */
  items: readonly MarkedItem[];
  /** What is said of its pictures, by the ranks of the figures. */
  altTexts: readonly string[];
  /** Pictures of which nothing is to be read aloud. */
  decorative: readonly Decoration[];
  /** The page's content can't be decoded. */
  isUnreadable?: true;
  /** It holds a table of contents that was made here. */
  isContents?: true;
}

/** With the rank that its drawing has among the figures of the page, after those of all pictures. */
export type PageZone = ReadingZone & { figure?: number };

export interface Decoration {
  /** The rank of the image on its page. */
  figure: number;
  /** In page space. */
  bbox: Rect;
  /** `DECORATIVE`, or what was written of one that a clip hides now. */
  alt: string;
}

/** A piece of a page that an element of the structure is to hold, marked by a number in its content. */
export interface MarkedItem {
  kind: 'text' | 'figure';
  /** In its stream, from 0. */
  mcid: number;
  /** The form in whose content it stands; absent for what the page's own streams draw. */
  stream?: PDFRef;
  /** Where a text begins, in page space. */
  x: number;
  y: number;
  /** Of its letters as seen, in points. None for a form that is drawn as a whole. */
  size: number;
  /** How many letters it shows: neither digits nor signs. */
  chars: number;
  /** All of it is bold. */
  bold?: true;
  /** Texts of one paragraph of the page have the same. */
  block?: number;
  /** The rank of the zone in which it lies. */
  zone?: number;
  /** The text has dots that lead to a page, or a line to write on. */
  leads?: true;
  /** The text is the bullet or the number of a list's item. */
  label?: true;
  /** The rank of an image on its page. Those that are not read count too. */
  figure?: number;
  /** The box of a figure, in page space. */
  bbox?: Rect;
}

import type { Rect } from '../geometry/geometry';
import type { Edges } from './edges';
import type { SheetChoice } from './sheetFormats';

export type SheetOrientation = 'auto' | 'portrait' | 'landscape';
export type RegistrationStyle = 'circle' | 'cross' | 'target' | 'star';
/** How the two sides of what is printed on both stand to each other. */
export type BackMode = 'duplex' | 'duplexTumble' | 'turn' | 'tumble';
/** How a sheet is turned over to its back: from left to right, or from top to bottom. */
export type Turning = 'sideways' | 'headlong';

/** Several pages on a sheet. Lengths are in millimetres, scales in percent. */
export interface ImpositionOptions extends SheetChoice {
  kind: 'nup' | 'booklet' | 'repeat' | 'cutStack';
  perSheet?: number;
  columns?: number;
  rows?: number;
  /** Pages on each side of a sheet of a booklet. */
  poses?: 2 | 4 | 8;
  binding?: 'saddle' | 'perfect';
  sheetsPerSignature?: number;
  /** How far the pages of the innermost sheet move towards the spine. */
  creep?: number;
  duplex?: boolean;
  orientation?: SheetOrientation;
  margin?: number;
  margins?: Edges;
  gutter?: readonly [x: number, y: number];
  bookletPrint?: Exclude<BackMode, 'duplex'>;
  /** More room in the middle of the sheet. */
  sheetGutter?: readonly [x: number, y: number];
  scaleRatio?: readonly [x: number, y: number];
  /** The sheet becomes as large as its pages need. */
  autoSheet?: boolean;
  scaling?: 'fit' | 'actual';
  autoRotate?: boolean;
  borders?: boolean;
  cropMarks?: 'none' | 'simple' | 'double';
  innerMarks?: boolean;
  registrationMarks?: boolean;
  registrationStyle?: RegistrationStyle;
  bleed?: boolean;
  description?: boolean;
  faceOrder?: 'interleaved' | 'frontsFirst' | 'frontsFirstReversed';
  flipBack?: boolean;
  repeatMode?: 'simple' | BackMode;
  colorBars?: boolean;
  /** For the description. */
  title?: string;
}

type Marks = Pick<ImpositionOptions, 'cropMarks' | 'registrationMarks' | 'description' | 'colorBars'>;

/** Whether anything is to be drawn in the margins. */
export const wantsMarks = ({ cropMarks = 'none', registrationMarks, description, colorBars }: Marks) =>
  Boolean(cropMarks !== 'none' || registrationMarks || description || colorBars);

/** A page enlarged over several sheets, which are glued together. */
export interface PosterOptions extends SheetChoice {
  /** In percent. */
  scale: number;
  /** In millimetres. */
  overlap: number;
  marks: boolean;
}

/** The part of a page to print. */
export type PrintArea =
  /** Shares of the page as it is shown, from its upper left corner. */
  | { kind: 'view'; rect: readonly [left: number, top: number, right: number, bottom: number] }
  /** In page space. */
  | { kind: 'rect'; rect: Rect };

/** How pages come onto sheets. Without a poster, an imposition or a scaling that fits them, they stay as they are. */
export interface PrintLayout extends Partial<SheetChoice> {
  area?: PrintArea;
  poster?: PosterOptions;
  imposition?: ImpositionOptions;
  scaling?: 'actual' | 'fit' | 'shrink';
  noMargins?: boolean;
  orientation?: SheetOrientation;
  /** From the last face to the first. */
  reverse?: boolean;
}

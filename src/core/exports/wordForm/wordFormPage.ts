// A page as Word shows it at its exact layout: upright, in points from the lower left corner of what is seen of it.
import type { Rect, Size } from '../../geometry/geometry';
import type { StandardFamily } from '../../pdfFonts/standardFonts';
import type { HexColor } from '../pages/exportPage';

export interface WordFormPage extends Size {
  texts: FramedText[];
  fields: FramedField[];
  /** All that isn't here otherwise, as PNG. */
  background?: Uint8Array | undefined;
  /** PNG or JPEG. They can be moved. */
  images: PlacedImage[];
}

export interface PlacedImage {
  rect: Rect;
  /** As the page calls it. */
  name: string;
  data: Uint8Array;
}

/** A paragraph that breaks where it does on the page. */
export interface FramedText {
  left: number;
  /** Of its longest line. */
  width: number;
  /** The baseline of the first line. */
  baseline: number;
  /** From baseline to baseline. */
  lineHeight: number;
  align: 'left' | 'center' | 'right';
  lines: FormRun[][];
}

/** What stands in one look. */
export interface FormRun {
  text: string;
  font: string;
  /** What to take where that font isn't installed. */
  family: StandardFamily;
  size: number;
  bold: boolean;
  italic: boolean;
  color: HexColor;
  /** Above the baseline. */
  rise: number;
  /** Between its letters: with it, a line is as long as on the page. */
  spacing: number;
  /** How much wider than normal they are. */
  stretch: number;
}

export interface FramedField {
  name: string;
  rect: Rect;
  /** A text, or whether a box is ticked. */
  value: string | boolean;
  size: number;
  /** The field's text may have several lines. */
  isMultiline: boolean;
}

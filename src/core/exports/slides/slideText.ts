import type { Rgb } from '../../geometry/color';
import type { Size } from '../../geometry/geometry';
import type { StandardFamily } from '../../pdfFonts/standardFonts';
import type { RenderedPage } from '../pages/renderedPage';

/** A text box of a slide, in points from the top left corner of its page. */
export interface SlideText extends Size {
  x: number;
  y: number;
  align: 'left' | 'center' | 'right' | 'justify';
  lines: SlideLine[];
  /** The text hides what the picture shows below it: the same text on a scan. */
  hidesPicture?: boolean;
}

export interface SlideLine {
  runs: SlideRun[];
  /** From the baseline of the line before it. */
  step?: number;
  /** Where its tabs lead, from the left of the box. */
  tabs: number[];
}

/** Text in one look. */
export interface SlideRun {
  text: string;
  size: number;
  /** As Windows names it. */
  font: string;
  /** What comes nearest where the font is missing. */
  family: StandardFamily;
  bold: boolean;
  italic: boolean;
  color: Rgb;
}

/** The picture of a page, and the texts that lie over it. */
export interface SlidePage extends RenderedPage {
  texts?: readonly SlideText[];
}

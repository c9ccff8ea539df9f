import type { Rgb } from '../../document/color';
import type { Size } from '../../document/geometry';
import type { RenderedPage } from '../package/renderedPage';

/** A text box of a slide, in points from the top left corner of its page. */
export interface SlideText extends Size {
  /** Lines, with a line feed between them. */
  text: string;
  x: number;
  y: number;
  size: number;
  /** From baseline to baseline. */
  lineSpacing?: number;
  /** As Windows names it. */
  font?: string;
  bold?: boolean;
  italic?: boolean;
  color?: Rgb;
  align?: 'left' | 'center' | 'right' | 'justify';
}

/** The picture of a page, and the texts that lie over it. */
export interface SlidePage extends RenderedPage {
  texts?: readonly SlideText[];
}

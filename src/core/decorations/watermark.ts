import type { Base64Image } from '../document/base64Image';
import type { Rgb } from '../geometry/color';
import type { Rect } from '../geometry/geometry';
import { ALL_PAGES, type PageRange } from './pageRange';
import type { Position } from './position';

/** Files and saved templates keep this as JSON. What is drawn follows `kind`; the fields of the other kind stay. */
export interface WatermarkSettings {
  kind: 'text' | 'image';

  /** A template for `watermarkText`. */
  text: string;
  /** A family; Helvetica when absent. */
  font?: string;
  /** Bold when absent. */
  bold?: boolean;
  italic?: boolean;
  /** Hollow letters. */
  outline?: boolean;
  size: number;
  color: Rgb;

  /** Only a preview when there is a `pdf`. */
  image?: Base64Image;
  pdf?: WatermarkPdfPage;
  /** The width of the image as a part of the page's. */
  scale: number;
  /** The text fills most of each page's diagonal, whatever `angle` says. `size` is the largest that it gets. */
  across?: boolean;
  /** The image is stretched over the whole page, whatever its scale, angle and place. */
  cover?: boolean;

  opacity: number;
  /** Degrees, counter-clockwise. */
  angle: number;
  /** Of its centre; "mc" when absent. */
  position?: Position;
  /** Millimetres to the right. */
  dx?: number;
  /** Millimetres upwards. */
  dy?: number;
  /** Left and right change places on even pages. */
  mirrorEven?: boolean;
  /** As if stamped by hand: see `stampJitter`. */
  jitter?: boolean;
  behind: boolean;
  /** Only the choice of the main watermark counts; "always" when absent. */
  show?: 'always' | 'screen' | 'print';
  range: PageRange;
  /** Further watermarks, each on the pages that both its own range and this one take. */
  extra?: readonly Omit<WatermarkSettings, 'extra'>[];
}

/** A page of a PDF that serves as the image. */
export interface WatermarkPdfPage {
  /** The file that it was taken from, and its number there. */
  name: string;
  page: number;
  /** A PDF of that one page. */
  base64: string;
  /** The part that is drawn, in the space of that page. */
  box: Rect;
  /** The box leaves out the white margins. */
  marked?: true;
}

export const DEFAULT_WATERMARK: Readonly<WatermarkSettings> = {
  kind: 'text',
  text: 'CONFIDENTIEL',
  size: 72,
  color: [0.75, 0.13, 0.1],
  scale: 0.5,
  opacity: 0.2,
  angle: 45,
  behind: false,
  range: ALL_PAGES,
};

/** Up to 3 degrees and 4 points either way. They follow from the page number, so that preview and file agree. */
export function stampJitter(page: number): { angle: number; dx: number; dy: number } {
  const noise = (channel: number) => {
    const wave = Math.sin(page * 12.9898 + channel * 78.233) * 43758.5453;
    return wave - Math.floor(wave) - 0.5;
  };
  return { angle: noise(1) * 6, dx: noise(2) * 8, dy: noise(3) * 8 };
}

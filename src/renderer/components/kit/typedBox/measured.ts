import { createCanvas } from '../../../pdf/drawing/canvas';

/** As a canvas takes it. */
export interface Face {
  fontFamily: string;
  fontSize: string;
  fontWeight: string;
  fontStyle: string;
}

let pen: CanvasRenderingContext2D | null = null;

/** A text in a font of the screen, without kerning. */
export function measured(text: string, { fontStyle, fontWeight, fontSize, fontFamily }: Face) {
  pen ??= createCanvas(1, 1).getContext('2d');
  if (!pen) return undefined;
  pen.fontKerning = 'none';
  pen.font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
  return pen.measureText(text);
}

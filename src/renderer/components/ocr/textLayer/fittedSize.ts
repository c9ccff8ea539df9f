const MEASURED_SIZE = 100;
const SMALLEST = 6;

let pen: CanvasRenderingContext2D | null | undefined;

/** The font size at which a word fills its box; all in pixels. */
export function fittedSize(text: string, width: number, height: number): number {
  pen ??= document.createElement('canvas').getContext('2d');
  if (!pen) return Math.max(SMALLEST, 0.78 * height);
  pen.font = `${MEASURED_SIZE}px Arial`;
  return Math.max(SMALLEST, Math.min((MEASURED_SIZE * width) / (pen.measureText(text).width || 1), 1.6 * height));
}

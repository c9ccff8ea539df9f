import { contextOf, createCanvas } from './canvas';

const [WIDTH, HEIGHT] = [32, 8];
/** One canvas for all: colours are asked for by the hundred. */
let small: CanvasRenderingContext2D | undefined;

/** The colour that most of a part of a picture has, in CSS. The part is in pixels. */
export function groundColor(
  picture: HTMLCanvasElement,
  ...part: [x: number, y: number, width: number, height: number]
) {
  const context = small ?? contextOf(createCanvas(WIDTH, HEIGHT));
  small = context;
  context.imageSmoothingEnabled = false;
  context.globalCompositeOperation = 'copy';
  context.drawImage(picture, ...part, 0, 0, WIDTH, HEIGHT);
  const counts = new Map<number, number>();
  for (const pixel of new Uint32Array(context.getImageData(0, 0, WIDTH, HEIGHT).data.buffer))
    counts.set(pixel, (counts.get(pixel) ?? 0) + 1);
  const [[most] = [0]] = [...counts].sort(([, a], [, b]) => b - a);
  const [red, green, blue, alpha] = [0, 8, 16, 24].map(shift => (most >> shift) & 255);
  return `rgb(${red} ${green} ${blue} / ${(alpha ?? 255) / 255})`;
}

import type { PixelBox } from '../../ocr/picture/pixelBox';

/** The part of a box without ink where one writes best: wide rather than high. Nothing smaller than `least` counts. */
export function roomiestPart(
  { x0, x1, y0, y1 }: PixelBox,
  isInk: (x: number, y: number) => boolean,
  least: { width: number; height: number },
): PixelBox | undefined {
  let best: PixelBox | undefined;
  let most = 0;
  /** How far the paper goes up from the row, column by column; none beyond the last. */
  const free = new Int32Array(x1 - x0 + 2);
  for (let y = y0; y <= y1; y++) {
    for (let x = x0; x <= x1; x++) free[x - x0] = isInk(x, y) ? 0 : (free[x - x0] as number) + 1;
    // Columns from which a rectangle may begin, each freer than the one before.
    const begun: { from: number; height: number }[] = [];
    for (let column = 0; column < free.length; column++) {
      const height = free[column] as number;
      let from = column;
      while (begun.length && (begun.at(-1)?.height ?? 0) > height) {
        const ended = begun.pop() as { from: number; height: number };
        from = ended.from;
        const width = column - from;
        const room = width * width * ended.height;
        if (room <= most || width < least.width || ended.height < least.height) continue;
        most = room;
        best = { x0: x0 + from, x1: x0 + column - 1, y0: y - ended.height + 1, y1: y };
      }
      if (height && begun.at(-1)?.height !== height) begun.push({ from, height });
    }
  }
  return best;
}

import { expect, test } from 'vitest';
import { releaseCanvas, showBitmap } from './canvas';

test('the browser draws no empty picture in the size of a page for a canvas that is released', () => {
  const emptied: number[] = [];
  const canvas = {
    width: 1300,
    height: 1700,
    remove() {},
    getContext: () => ({
      transferFromImageBitmap: (bitmap: unknown) => bitmap || emptied.push(canvas.width * canvas.height),
    }),
  };
  const shown = showBitmap(canvas as unknown as HTMLCanvasElement, {} as ImageBitmap);
  releaseCanvas(shown);
  // Without any pixel, the browser would keep the old ones.
  expect(emptied).toEqual([1]);
  expect([shown.width, shown.height]).toEqual([0, 0]);
});

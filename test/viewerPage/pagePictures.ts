import { execFileSync } from 'node:child_process';
import type { Locator } from 'playwright-core';
import type { Picture } from '../pdfReaders';

/** Pixels per point of both pictures. */
export const PICTURE_SCALE = 150 / 72;

/** A page of a file, as another reader draws it. */
export function writtenPage(file: string, number: number): Picture {
  const drawn = execFileSync('pdftoppm', ['-gray', '-cropbox', '-f', `${number}`, '-l', `${number}`, file]);
  const [, width = 0, height = 0] = drawn.toString('latin1', 0, 20).split(/\s/).map(Number);
  return { width, greys: drawn.subarray(-width * height) };
}

/** What the window shows in an element. */
export async function shownPicture(element: Locator): Promise<Picture> {
  const png = await element.screenshot();
  const { width, greys } = await element.page().evaluate(async png => {
    const image = await createImageBitmap(new Blob([png]));
    const canvas = new OffscreenCanvas(image.width, image.height);
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.filter = 'grayscale(1)';
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, image.width, image.height);
    return { width: image.width, greys: [...data.filter((_, at) => at % 4 === 0)] };
  }, new Uint8Array(png));
  return { width, greys: Buffer.from(greys) };
}

import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';
import { flatZones } from './flatZones';
import { roomiestPart } from './roomiestPart';

/** Paper with something drawn around it. */
export interface FormCell {
  /** Inside of what surrounds it. */
  box: PixelBox;
  isRound: boolean;
  /** Around all that is printed there; absent for an empty one. */
  print?: PixelBox;
  /** What it leaves to write on. */
  free?: PixelBox | undefined;
}

export const widthOf = ({ x0, x1 }: PixelBox) => x1 - x0 + 1;
export const heightOf = ({ y0, y1 }: PixelBox) => y1 - y0 + 1;

/** A darker ground is none to write on. */
const LEAST_LIGHT = 170;
/** Between print and its ground. */
const CONTRAST = 60;
/** Of the four sides of a rectangle: a label may touch them. */
const STRAIGHT = 0.6;
/** Fewer dark pixels are a speck. */
const LEAST_INK = 4;

/** From the top, then from the left. `leastSide` is in pixels, and so is what one needs to write. */
export function formCells(image: GrayImage, leastSide: number, toWrite: { width: number; height: number }): FormCell[] {
  const { width, data } = image;
  const { zones, labels } = flatZones(image, leastSide);
  return zones.flatMap(({ label, shade, count, box }): FormCell[] => {
    const { x0, x1, y0, y1 } = box;
    const [across, down] = [widthOf(box), heightOf(box)];
    if (shade < LEAST_LIGHT || across === width || down === image.height) return [];

    function shareOfSide(at: number, step: number, length: number) {
      let own = 0;
      for (let index = 0; index < length; index++) if (labels[at + index * step] === label) own++;
      return own / length;
    }
    const sides = [
      shareOfSide(y0 * width + x0, 1, across),
      shareOfSide(y1 * width + x0, 1, across),
      shareOfSide(y0 * width + x0, width, down),
      shareOfSide(y0 * width + x1, width, down),
    ];
    const isStraight = Math.min(...sides) >= STRAIGHT;
    const isRound =
      !isStraight && Math.max(...sides) < 0.8 && count > 0.6 * across * down && Math.abs(across - down) <= 2;
    if (!isStraight && !isRound) return [];

    const isInk = (x: number, y: number) => {
      const at = y * width + x;
      if (labels[at] === label || (data[at] as number) > shade - CONTRAST) return false;
      // In the corners of a round one lies what surrounds it.
      return !isRound || Math.hypot(2 * x - x0 - x1, 2 * y - y0 - y1) <= 0.8 * across;
    };
    const print = { x0: x1, x1: x0, y0: y1, y1: y0 };
    let ink = 0;
    for (let y = y0 + 1; y < y1; y++) {
      for (let x = x0 + 1; x < x1; x++) {
        if (!isInk(x, y)) continue;
        ink++;
        print.x0 = Math.min(print.x0, x);
        print.x1 = Math.max(print.x1, x);
        print.y0 = Math.min(print.y0, y);
        print.y1 = Math.max(print.y1, y);
      }
    }
    return [{ box, isRound, ...(ink >= LEAST_INK && { print, free: roomiestPart(box, isInk, toWrite) }) }];
  });
}

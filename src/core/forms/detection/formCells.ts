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
  /** What that leaves to write on, if there is enough of it. */
  freePart(): PixelBox | undefined;
}

export const pixelWidth = ({ x0, x1 }: PixelBox) => x1 - x0 + 1;
export const pixelHeight = ({ y0, y1 }: PixelBox) => y1 - y0 + 1;

/** A darker ground is none to write on. */
const LEAST_LIGHT = 170;
/** Between print and its ground. */
const CONTRAST = 60;
/** Of the four sides of a rectangle: a label may touch them. */
const STRAIGHT = 0.6;
/** The lines of a scan are uneven: in pixels, how far inside a side may be found, and what counts as its line. */
const UNEVEN = [0, 1];
const EDGE = 2;
/** In a round one the corners are beyond its edge, and it fills most of the rest. */
const CORNER = 0.1;
const [LEAST_DISC, MOST_DISC] = [0.6, 0.9];
/** Fewer dark pixels are a speck. */
const LEAST_INK = 4;

/** From the top, then from the left. `leastSide` is in pixels, and so is what one needs to write. */
export function formCells(image: GrayImage, leastSide: number, toWrite: { width: number; height: number }): FormCell[] {
  const { width, data } = image;
  const { zones, labels } = flatZones(image, leastSide);
  return zones.flatMap(({ label, shade, count, box }): FormCell[] => {
    const { x0, x1, y0, y1 } = box;
    const [across, down] = [pixelWidth(box), pixelHeight(box)];
    if (shade < LEAST_LIGHT) return [];

    const isOwn = (x: number, y: number) => labels[y * width + x] === label;
    const [cornerX, cornerY] = [Math.floor(CORNER * across), Math.floor(CORNER * down)];
    const isRound =
      Math.abs(across - down) <= 2 &&
      count > LEAST_DISC * across * down &&
      count < MOST_DISC * across * down &&
      [x0 + cornerX, x1 - cornerX].every(x => [y0 + cornerY, y1 - cornerY].every(y => !isOwn(x, y)));

    function isSide(length: number, isOwnAt: (place: number, inside: number) => boolean) {
      return UNEVEN.some(inside => {
        let own = 0;
        for (let place = 0; place < length; place++) if (isOwnAt(place, inside)) own++;
        return own >= STRAIGHT * length;
      });
    }
    const isFramed =
      isSide(across, (x, inside) => isOwn(x0 + x, y0 + inside)) &&
      isSide(across, (x, inside) => isOwn(x0 + x, y1 - inside)) &&
      isSide(down, (y, inside) => isOwn(x0 + inside, y0 + y)) &&
      isSide(down, (y, inside) => isOwn(x1 - inside, y0 + y));
    if (!isRound && !isFramed) return [];

    const isInk = (x: number, y: number) => {
      const at = y * width + x;
      if (labels[at] === label || (data[at] as number) > shade - CONTRAST) return false;
      // In the corners of a round one lies what surrounds it.
      return !isRound || Math.hypot(2 * x - x0 - x1, 2 * y - y0 - y1) <= 0.8 * across;
    };
    const print = { x0: x1, x1: x0, y0: y1, y1: y0 };
    let ink = 0;
    for (let y = y0 + EDGE; y <= y1 - EDGE; y++) {
      for (let x = x0 + EDGE; x <= x1 - EDGE; x++) {
        if (!isInk(x, y)) continue;
        ink++;
        print.x0 = Math.min(print.x0, x);
        print.x1 = Math.max(print.x1, x);
        print.y0 = Math.min(print.y0, y);
        print.y1 = Math.max(print.y1, y);
      }
    }
    const freePart = () => roomiestPart(box, isInk, toWrite);
    return [{ box, isRound, freePart, ...(ink >= LEAST_INK && { print }) }];
  });
}

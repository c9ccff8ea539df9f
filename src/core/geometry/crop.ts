// A crop hides the borders of a page and erases nothing. The user gives margins as the page is shown, turned; a page
// record keeps them for the upright page. A view is the visible box of a page.

import type { PageRef } from '../document/pageRef';
import { t } from '../i18n';
import { normalizeRect, type Rect } from './geometry';
import { formatLength, type Unit } from './lengths';
import { type PageSize, pageSize } from './pageSize';

/** In points, inwards from each edge. */
export interface CropMargins {
  left: number;
  bottom: number;
  right: number;
  top: number;
}

/** What a page's record says of it. */
export type ShownPart = Partial<Pick<PageRef, 'size' | 'crop'>>;

/** In points; the small allowance is for margins typed in millimetres. */
const MIN_SIDE = 36 - 1e-6;
const CLOCKWISE = ['left', 'top', 'right', 'bottom'] as const;

/** The nearest of 0, 90, 180 and 270. */
export const normalizeRotation = (degrees: number) => (((Math.round(degrees / 90) % 4) + 4) % 4) * 90;

export const isNoCrop = (crop: CropMargins | undefined) => CLOCKWISE.every(side => !crop?.[side]);

export function toPageCrop(shown: CropMargins, rotation: number): CropMargins {
  const turns = normalizeRotation(rotation) / 90;
  const from = (side: number) => shown[CLOCKWISE[(side + turns) % 4] as keyof CropMargins];
  return { left: from(0), top: from(1), right: from(2), bottom: from(3) };
}

export const fromPageCrop = (crop: CropMargins, rotation: number) => toPageCrop(crop, -normalizeRotation(rotation));

/** What stays visible, in page space. */
export function cropView([x1, y1, x2, y2]: Rect, shown: CropMargins, rotation: number): Rect {
  const { left, bottom, right, top } = toPageCrop(shown, rotation);
  return [x1 + left, y1 + bottom, x2 - right, y2 - top];
}

export const scaleMargins = ({ left, bottom, right, top }: CropMargins, factor: number): CropMargins => ({
  left: left * factor,
  bottom: bottom * factor,
  right: right * factor,
  top: top * factor,
});

/** Why the crop is impossible, with lengths in this unit, or null. One of the page's own units may be several `points`. */
export function validateCrop(
  view: Rect,
  shown: CropMargins,
  rotation: number,
  unit: Unit = 'cm',
  points = 1,
): string | null {
  const margins = CLOCKWISE.map(side => shown[side]);
  if (!margins.every(Number.isFinite)) return t('Les marges doivent être des nombres.');
  if (margins.some(margin => margin < 0)) return t('Les marges ne peuvent pas être négatives.');
  const [x1, y1, x2, y2] = cropView(view, shown, rotation);
  if (Math.min(x2 - x1, y2 - y1) >= MIN_SIDE) return null;
  const length = formatLength(MIN_SIDE * points, unit);
  return t('La page recadrée serait trop petite (moins de {length} de côté) : réduisez les marges.', { length });
}

/** The view once the crop is written; the same object for one that is empty or impossible. */
export const keptView = (view: Rect, shown: CropMargins | undefined, rotation = 0): Rect =>
  !shown || isNoCrop(shown) || validateCrop(view, shown, rotation) ? view : cropView(view, shown, rotation);

/** The margins of the upright page that keep just a traced rectangle. */
export function rectToPageCrop(view: Rect, traced: Rect): CropMargins {
  const [x1, y1, x2, y2] = normalizeRect(...traced);
  return {
    left: Math.max(0, x1 - view[0]),
    bottom: Math.max(0, y1 - view[1]),
    right: Math.max(0, view[2] - x2),
    top: Math.max(0, view[3] - y2),
  };
}

/** Typed lengths leave fractions behind. */
const rounded = (points: number) => Math.round(points * 1000) / 1000;

/**
 * How a page's record shows just `kept`. What is hidden only now stays in sight until it is saved; borders that were
 * hidden before come back once some of them are wanted.
 */
export function showOnly(kept: Rect, shown: PageSize, inFile: PageSize, surface: Rect): ShownPart {
  const cropOf = ([x1, y1, x2, y2]: Rect): CropMargins => ({
    left: rounded(kept[0] - x1),
    bottom: rounded(kept[1] - y1),
    right: rounded(x2 - kept[2]),
    top: rounded(y2 - kept[3]),
  });
  const present = cropOf(shown.view);
  const isInSight = CLOCKWISE.every(side => present[side] >= 0);
  const size = isInSight ? shown : pageSize(surface, inFile.rotate);
  const crop = cropOf(size.view);
  return { size: size === inFile ? undefined : size, crop: isNoCrop(crop) ? undefined : crop };
}

/** The rows and columns without ink around a page's picture in RGBA; null for a blank page. */
export function whiteMargins(pixels: ArrayLike<number>, width: number, height: number, threshold = 240) {
  const value = (at: number) => pixels[at] as number;
  let [left, right, top, bottom] = [width, -1, height, -1];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (value(at + 3) <= 16 || Math.min(value(at), value(at + 1), value(at + 2)) >= threshold) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  return bottom < 0 ? null : { top, bottom: height - 1 - bottom, left, right: width - 1 - right };
}

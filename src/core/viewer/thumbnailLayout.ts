import { clamp } from '../../shared/clamp';
import type { Point, Size } from '../geometry/geometry';
import { type PageLayout, type PlacedBox, pageAt } from './pageLayout';

/** The widths of a thumbnail's picture. */
export const THUMB_SIZES = [70, 90, 130, 180, 240] as const;

/** What a thumbnail needs beside its picture, on both sides together. */
export const THUMB_MARGIN = 24;
/** Above the picture, and the label under it. */
const EXTRA_HEIGHT = 38;

/** What fits into the panel: a label must not end at its edge. */
export const fittingThumbWidth = (width: number, panelWidth: number) =>
  Math.max(Math.min(width, panelWidth - 2 * THUMB_MARGIN), THUMB_SIZES[0]);

export function nextThumbWidth(width: number, delta: 1 | -1): number {
  const last = THUMB_SIZES.length - 1;
  const at = THUMB_SIZES.findIndex(size => size >= width);
  return THUMB_SIZES[clamp((at < 0 ? last : at) + delta, 0, last)] as number;
}

export interface ThumbnailLayout extends PageLayout {
  columns: number;
}

/** The boxes are the cells of a grid, filled row by row. `around` is what each needs beside its picture. */
export function layoutThumbnails(
  sizes: readonly Size[],
  thumbWidth: number,
  panelWidth: number,
  around: Size = { width: THUMB_MARGIN, height: EXTRA_HEIGHT },
): ThumbnailLayout {
  const width = thumbWidth + around.width;
  const columns = Math.max(1, Math.floor((panelWidth - around.width) / width));
  const boxes: PlacedBox[] = [];
  let top = 0;
  for (let first = 0; first < sizes.length; first += columns) {
    const row = sizes.slice(first, first + columns);
    const height = Math.ceil(Math.max(...row.map(size => (size.height / size.width) * thumbWidth))) + EXTRA_HEIGHT;
    for (const column of row.keys()) {
      boxes.push({ index: first + column, left: column * width, top, width, height, rowBottom: top + height });
    }
    top += height;
  }
  return { boxes, columns, width: columns * width, height: top };
}

export interface DropPlace {
  /** Of the thumbnail under the pointer, or the last one. */
  index: number;
  /** The pages land after it, and not before. */
  isAfter: boolean;
}

export function dropPlace(layout: ThumbnailLayout, point: Point): DropPlace {
  const cell = pageAt(layout, point);
  if (!cell || point[1] > layout.height) return { index: layout.boxes.length - 1, isAfter: true };
  const isAfter = layout.columns > 1 ? point[0] >= cell.left + cell.width / 2 : point[1] >= cell.top + cell.height / 2;
  return { index: cell.index, isAfter };
}

/** The index before which the pages land. */
export const dropPosition = ({ index, isAfter }: DropPlace) => index + Number(isAfter);

/** "iv (4)" */
export const thumbnailLabel = (index: number, label?: string) =>
  label && label !== String(index + 1) ? `${label} (${index + 1})` : String(index + 1);

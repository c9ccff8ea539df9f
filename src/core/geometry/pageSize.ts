import type { Matrix, Rect, Size } from './geometry';
import { viewportTransform, visualSize } from './viewGeometry';

/** A page of an opened file. Width and height are those of its view, before any rotation. */
export interface PageSize extends Size {
  /** Its own: 0, 90, 180 or 270. */
  rotate: number;
  /** What is seen of it, in page space. */
  view: Rect;
  /** How many points one unit of the page is, where it isn't one: large plans need that. */
  unit?: number;
}

export const pageSize = (view: Rect, rotate = 0): PageSize => ({ ...visualSize(view, 0), rotate, view });

export const withUnit = (size: PageSize, unit: number): PageSize => (unit === 1 ? size : { ...size, unit });

export const totalRotation = (size: PageSize, extraRotation: number) => (size.rotate + extraRotation) % 360;

/** As it is shown at scale 1. */
export const displaySize = (size: PageSize, extraRotation: number): Size =>
  visualSize(size.view, totalRotation(size, extraRotation));

/** From page space to pixels from the top left corner of the page as it is shown. */
export const displayTransform = (size: PageSize, extraRotation: number, scale: number): Matrix =>
  viewportTransform(size.view, scale, totalRotation(size, extraRotation));

// A scale is in pixels per point: 1 is shown as 100 %.
import { clamp } from '../../shared/clamp';
import type { Size } from '../geometry/geometry';
import { PAGE_GAP } from './pageLayout';

export const MIN_SCALE = 0.1;
export const MAX_SCALE = 4;

export type FitMode = 'page' | 'width' | 'height';
export type Zoom = { mode: FitMode } | { mode: 'scale'; scale: number };

export const boundScale = (scale: number) => clamp(scale, MIN_SCALE, MAX_SCALE);

export const sameScale = (a: number, b: number) => Math.abs(a - b) < 0.0001;

/** The room for a page in a view: less the margins, and a scroll bar at the side. */
export const availableSize = ({ width, height }: Size): Size => ({
  width: Math.max(width - 3 * PAGE_GAP, 1),
  height: Math.max(height - 2 * PAGE_GAP, 1),
});

const BETWEEN_FACING_PAGES = 20;

/** A fit holds for every page, so that the scale does not change while one scrolls. It has no lower bound. */
export function scaleFor(zoom: Zoom, sizes: readonly Size[], available: Size, twoPages: boolean): number {
  if (zoom.mode === 'scale') return zoom.scale;
  if (sizes.length === 0) return 1;
  const usableWidth = twoPages ? Math.max(available.width - BETWEEN_FACING_PAGES, 2) / 2 : available.width;
  const width = zoom.mode === 'height' ? Infinity : usableWidth;
  const height = zoom.mode === 'width' ? Infinity : available.height;
  return sizes.reduce((scale, size) => Math.min(scale, width / size.width, height / size.height), MAX_SCALE);
}

/** No element of the browser is higher than 2²⁵ pixels of the screen: pages beyond that could not be reached. */
export function scrollableScale(sizes: readonly Size[], pixelRatio: number) {
  const room = 33_500_000 / pixelRatio - (PAGE_GAP + 1) * (sizes.length + 1);
  return room / sizes.reduce((height, size) => height + size.height, 0);
}

const STEPS = [0.1, 0.25, 0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4];

/** Nothing beyond the first and the last. */
export const nextZoomStep = (scale: number, direction: number) =>
  direction > 0 ? STEPS.find(step => step > scale + 0.001) : STEPS.findLast(step => step < scale - 0.001);

/** A notch of the wheel is 100, and upwards it is negative. */
export const wheelFactor = (delta: number) => Math.exp(-0.0015 * delta);

/** A typed zoom, in percent: "12,5" or "150 %". Null when it is none, or out of bounds. */
export function readPercent(text: string): number | null {
  const percent = Number.parseFloat(text.replace(',', '.'));
  return percent >= MIN_SCALE * 100 && percent <= MAX_SCALE * 100 ? percent : null;
}

/** The same for the box of the status bar, which takes the nearest bound and passes over what stands before. */
export function parseZoomPercent(text: string): number | null {
  const percent = Number.parseFloat(text.replace(',', '.').replace(/^[^\d.]+/, ''));
  return Number.isFinite(percent) && percent > 0 ? clamp(percent, MIN_SCALE * 100, MAX_SCALE * 100) : null;
}

export const zoomLabel = (percent: number) => `${Math.round(percent)} %`;

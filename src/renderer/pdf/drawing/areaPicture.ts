import type { PageRef } from '../../../core/document/pageRef';
import { type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import { pageViewFor } from '../editing/pageView';
import { enginePage, viewportOf } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { blobOf, createCanvas, releaseCanvas } from './canvas';
import { drawPage, type PageDrawing } from './drawPage';
import { PLAIN_LOOK } from './look';

/** 216 dots per inch. */
const SCALE = 3;
/** Less is no picture, but a slip of the hand. */
const LEAST_PIXELS = 4;
/** Browsers draw on no larger canvas; a coarser picture takes its place. */
const MOST_PIXELS = 100_000_000;
const MOST_ON_A_SIDE = 16_000;
/** Of a JPEG. */
const QUALITY = 0.92;

export interface AreaDrawing extends Pick<PageDrawing, 'without' | 'withoutAnnotations' | 'transparent'> {
  /** Pixels per point that are wanted, where that is more than usual. */
  finest?: number;
}

/**
 * A part of a page as PNG, upright as the page is shown; null when it is too small. The picture covers just the area,
 * or what of it lies on the page.
 */
export const renderAreaPng = (page: PageRef, source: DocumentSource, area: Rect, drawing?: AreaDrawing) =>
  renderArea(page, source, area, 'png', drawing);

export async function renderArea(
  page: PageRef,
  source: DocumentSource,
  area: Rect,
  format: 'png' | 'jpg',
  { finest = SCALE, ...choice }: AreaDrawing = {},
): Promise<Uint8Array<ArrayBuffer> | null> {
  const view = await pageViewFor(page, source);
  const drawn = await enginePage(view.pdf, view.pageIndex);
  const rotation = (drawn.rotate + page.rotation) % 360;
  const placeAt = (scale: number) => {
    const { transform, width, height } = viewportOf(drawn, scale, rotation, { box: view.box });
    const [x1, y1, x2, y2] = transformRect(transform as unknown as Matrix, area);
    const [left, top] = [Math.max(0, x1), Math.max(0, y1)];
    return { left, top, width: Math.min(x2, width) - left, height: Math.min(y2, height) - top };
  };
  const wanted = Math.max(SCALE, finest);
  const { width, height } = placeAt(wanted);
  if (Math.min(width, height) < LEAST_PIXELS) return null;
  const most = Math.min(Math.sqrt(MOST_PIXELS / (width * height)), MOST_ON_A_SIDE / Math.max(width, height));
  const scale = wanted * Math.min(1, most);
  const corner = placeAt(scale);

  const canvas = createCanvas(Math.round(corner.width), Math.round(corner.height));
  const drawing = { view, rotation, scale, corner, pixelRatio: 1, look: PLAIN_LOOK, ...choice };
  try {
    await drawPage(canvas, drawing, new AbortController().signal);
    const blob = await (format === 'jpg' ? blobOf(canvas, 'image/jpeg', QUALITY) : blobOf(canvas));
    return new Uint8Array(await blob.arrayBuffer());
  } finally {
    releaseCanvas(canvas);
  }
}

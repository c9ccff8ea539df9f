import type { PageRef } from '../../../core/document/pageRef';
import { type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import { type PageView, pageViewFor } from '../editing/pageView';
import { enginePage, viewportOf } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { blobOf, contextOf, createCanvas, releaseCanvas } from './canvas';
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
export const renderAreaPng = async (page: PageRef, source: DocumentSource, area: Rect, drawing?: AreaDrawing) =>
  (await renderArea(page, await pageViewFor(page, source), area, drawing))?.bytes ?? null;

/**
 * `isPhoto`: as a JPEG, unless something is seen through it. As a PNG, it would be many times larger. `isSolid` tells
 * whether nothing is.
 */
export async function renderArea(
  page: Pick<PageRef, 'rotation'>,
  view: PageView,
  area: Rect,
  { finest = SCALE, isPhoto, ...choice }: AreaDrawing & { isPhoto?: boolean | undefined } = {},
): Promise<{ format: 'png' | 'jpg'; bytes: Uint8Array<ArrayBuffer>; isSolid: boolean } | null> {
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
    const isSolid = !isSeenThrough(canvas);
    const format = isPhoto && isSolid ? 'jpg' : 'png';
    const blob = await (format === 'jpg' ? blobOf(canvas, 'image/jpeg', QUALITY) : blobOf(canvas));
    return { format, bytes: new Uint8Array(await blob.arrayBuffer()), isSolid };
  } finally {
    releaseCanvas(canvas);
  }
}

/** Of the small picture in which that is looked for. */
const SIDE = 66;
const SOLID = 250;

/** Beside its edges, which fill no whole pixels. */
function isSeenThrough(canvas: HTMLCanvasElement): boolean {
  const small = createCanvas(SIDE, SIDE);
  try {
    const context = contextOf(small);
    context.drawImage(canvas, 0, 0, SIDE, SIDE);
    const { data } = context.getImageData(1, 1, SIDE - 2, SIDE - 2);
    return data.some((value, at) => at % 4 === 3 && value < SOLID);
  } finally {
    releaseCanvas(small);
  }
}

import { type Matrix, type Rect, transformRect } from '../../../core/document/geometry';
import type { PageRef } from '../../../core/document/pageRef';
import { enginePage, viewportOf } from '../engine';
import { pageViewFor } from '../pageView';
import type { DocumentSource } from '../source';
import { drawPage } from './drawPage';
import { PLAIN_LOOK } from './look';

/** 216 dots per inch. */
export const AREA_SCALE = 3;
/** Less is no picture, but a slip of the hand. */
const LEAST_PIXELS = 4;
/** A browser draws on no larger canvas; a coarser picture takes its place. */
const MOST_PIXELS = 100_000_000;

/** A part of a page as PNG, upright as the page is shown; null when it is too small. */
export async function renderAreaPng(
  page: PageRef,
  source: DocumentSource,
  area: Rect,
  without: readonly string[] = [],
): Promise<Uint8Array<ArrayBuffer> | null> {
  const view = await pageViewFor(page, source);
  const drawn = await enginePage(view.pdf, view.pageIndex);
  const rotation = (drawn.rotate + page.rotation) % 360;
  const placeAt = (scale: number) => {
    const { transform, width, height } = viewportOf(drawn, scale, rotation, { box: view.box });
    const [x1, y1, x2, y2] = transformRect(transform as unknown as Matrix, area);
    const [left, top] = [Math.max(0, Math.floor(x1)), Math.max(0, Math.floor(y1))];
    return { left, top, width: Math.min(Math.ceil(x2), width) - left, height: Math.min(Math.ceil(y2), height) - top };
  };
  const wanted = placeAt(AREA_SCALE);
  if (wanted.width < LEAST_PIXELS || wanted.height < LEAST_PIXELS) return null;
  const scale = AREA_SCALE * Math.min(1, Math.sqrt(MOST_PIXELS / (wanted.width * wanted.height)));
  const { left, top, width, height } = placeAt(scale);

  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: Math.floor(width), height: Math.floor(height) });
  const drawing = { view, rotation, scale, corner: { left, top }, pixelRatio: 1, look: PLAIN_LOOK, without };
  await drawPage(canvas, drawing, new AbortController().signal);
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/png'));
  canvas.width = 0;
  return blob && new Uint8Array(await blob.arrayBuffer());
}

import { inflate, intersect, type Matrix, type Rect, transformRect, unionOf } from '../../../core/geometry/geometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { needsLayers } from '../../state/viewer/renderPrefs';
import { enginePage, viewportOf } from '../opening/engine';
import { contextOf, createCanvas, releaseCanvas } from './canvas';
import { placesOf } from './drawAnnotation';
import { drawPage, type PageDrawing } from './drawPage';
import type { KeptPicture } from './keptPictures';

/** In pixels: what is smoothed at the edge of an annotation. */
const MARGIN = 2;

/**
 * Draws a page of which there is a picture already that differs in annotations alone. Only where these lie the page is
 * drawn: while one of thousands is dragged, nobody waits for the others.
 */
export async function redrawPage(
  canvas: HTMLCanvasElement,
  wanted: PageDrawing,
  old: KeptPicture,
  signal: AbortSignal,
) {
  const changed = await changedPart(canvas, wanted, old);
  if (!changed || !old.canvas.width) return drawPage(canvas, wanted, signal);
  const context = contextOf(canvas);
  context.drawImage(old.canvas, 0, 0);
  const { left, top, width, height } = changed;
  const part = createCanvas(width, height);
  try {
    await drawPage(part, { ...wanted, corner: { left, top } }, signal);
    context.drawImage(part, left, top);
  } finally {
    releaseCanvas(part);
  }
}

/** The part of a picture that has changed; nothing when all is to be drawn. */
async function changedPart({ width, height }: HTMLCanvasElement, wanted: PageDrawing, old: KeptPicture) {
  const { view, scale, rotation, look, without = [] } = wanted;
  // Such looks compare what they draw with its surroundings.
  if (look.colors || needsLayers(look.prefs)) return undefined;
  const [before, now] = [new Set(old.without), new Set(without)];
  const changed = [...without.filter(id => !before.has(id)), ...old.without.filter(id => !now.has(id))];
  const places = await placesOf(view.pdf, view.pageIndex);
  const rects = changed.flatMap(id => (places.has(id) ? [places.get(id)?.rect as Rect] : []));
  const { transform } = viewportOf(await enginePage(view.pdf, view.pageIndex), scale, rotation, {
    box: view.box,
  });
  if (rects.length === 0) return undefined;
  const [x1, y1, x2, y2] = inflate(transformRect(transform as unknown as Matrix, rects.reduce(unionOf)), MARGIN);
  const whole: Rect = [0, 0, width, height];
  const part = intersect([Math.floor(x1), Math.floor(y1), Math.ceil(x2), Math.ceil(y2)], whole);
  const box = part && boxOfRect(part);
  return box && 2 * box.width * box.height < width * height ? box : undefined;
}

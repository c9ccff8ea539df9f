import { type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import { type Box, boxOfRect } from '../../../core/viewer/pageLayout';
import { at, type Color, lightness, type Pixels, parseColor } from '../../../core/viewer/pixels/pixels';
import { isDarkInk, mapToTwoTones } from '../../../core/viewer/pixels/readingColors';
import type { PageView } from '../editing/pageView';
import { enginePage, oncePerPage, viewportOf } from '../opening/engine';
import { OPS } from '../opening/engineLibrary';
import { contextOf, createCanvas } from './canvas';
import type { Look } from './look';
import { annotationFilter } from './operationFilters';
import { paint } from './pass';
import { walkPage } from './walkPage';

export interface AnnotationPicture {
  canvas: HTMLCanvasElement;
  /** What it covers of the page as it is shown, in its pixels. */
  box: Box;
  /** Pixels per point. */
  scale: number;
  /** How it is mixed with what lies under it, as CSS names it. */
  blendMode: string;
}

interface Place {
  rect: Rect;
  blendMode: string;
  /** If that of the window has not the fonts. */
  owner?: Document;
}

type Way = [scale: number, rotation: number, look: Look, signal: AbortSignal];

/** More can't be seen, and may be more than a browser draws on. */
const MAX_PIXELS = 8_000_000;

/** The annotations that the engine draws on a page, by their `objectId`: the page is walked through, and not drawn. */
export const placesOf = oncePerPage(async page => {
  const places = new Map<string, Place>();
  let last: Place | undefined;
  await walkPage(page, {}, (index, { fnArray, argsArray }) => {
    const operation = fnArray[index];
    const [first, second] = argsArray[index] ?? [];
    if (operation === OPS.beginAnnotation) {
      last = { rect: second as Rect, blendMode: 'normal' };
      places.set(first as string, last);
    } else if (operation === OPS.setGState && last?.blendMode === 'normal') {
      const { BM = 'source-over' } = Object.fromEntries(first as [[string, string]]);
      last.blendMode = BM === 'source-over' ? 'normal' : BM;
    }
  });
  return places;
});

/** Draws one annotation alone, on no ground. Nothing for one that the engine does not draw. */
export async function drawAnnotation(view: PageView, annotationId: string, ...way: Way) {
  const place = (await placesOf(view.pdf, view.pageIndex)).get(annotationId);
  return place && drawPlaced(view, annotationId, place, ...way);
}

/** Who knows its place saves a walk through the page. */
export async function drawPlaced(
  view: PageView,
  annotationId: string,
  place: Place,
  ...[wantedScale, rotation, { prefs, colors }, signal]: Way
): Promise<AnnotationPicture> {
  const page = await enginePage(view.pdf, view.pageIndex);

  const [x1, y1, x2, y2] = place.rect;
  const area = Math.max((x2 - x1) * (y2 - y1), 1);
  const scale = Math.min(wantedScale, Math.sqrt(MAX_PIXELS / area));
  const { transform } = viewportOf(page, scale, rotation, { box: view.box });
  const [left, top, right, bottom] = transformRect(transform as unknown as Matrix, place.rect);
  const box = boxOfRect([Math.floor(left), Math.floor(top), Math.ceil(right), Math.ceil(bottom)]);
  const canvas = createCanvas(Math.max(box.width, 1), Math.max(box.height, 1), place.owner);
  const drawing = {
    page,
    viewport: viewportOf(page, scale, rotation, { ...box, box: view.box }),
    contentConfig: view.contentConfig,
    prefs,
    target: contextOf(canvas),
    signal,
  };
  await paint(drawing, drawing.target, {
    transparent: true,
    filter: annotationFilter(id => id === annotationId, false),
  });
  const blendMode = colors ? recolor(drawing.target, colors, place.blendMode) : place.blendMode;
  return { canvas, box, scale, blendMode };
}

/** In the colours in which the page is read. Gives the blend mode that suits them. */
function recolor(
  context: CanvasRenderingContext2D,
  { foreground, background, scope }: NonNullable<Look['colors']>,
  mode: string,
) {
  const text: Color = parseColor(foreground) ?? [0, 0, 0];
  const paper: Color = parseColor(background) ?? [255, 255, 255];
  const image = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  if (scope === 'all') mapToTwoTones(image.data, text, paper);
  else recolorInk(image.data, text);
  context.putImageData(image, 0, 0);
  // What is multiplied with black is not seen.
  return lightness(...paper) < 128 ? 'normal' : mode;
}

function recolorInk(pixels: Pixels, text: Color) {
  for (let i = 0; i < pixels.length; i += 4) {
    if (at(pixels, i + 3) && isDarkInk(at(pixels, i), at(pixels, i + 1), at(pixels, i + 2))) pixels.set(text, i);
  }
}

import { intersect, type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import type { Box } from '../../../core/viewer/pageLayout';
import { type Pixels, parseColor } from '../../../core/viewer/pixels/pixels';
import { mapToTwoTones } from '../../../core/viewer/pixels/readingColors';
import { needsLayers } from '../../state/viewer/renderPrefs';
import type { PageView } from '../editing/pageView';
import { enginePage, viewportOf } from '../opening/engine';
import { contextOf } from './canvas';
import type { Look } from './look';
import { type Drawing, paint, pixelsOf } from './pass';
import { renderInkColors } from './renderInkColors';
import { renderSmoothed } from './renderSmoothed';
import type { Underlay } from './underlay';

/** Beyond it other edges can't be told from the usual ones, and the layers would take too much memory. */
const MAX_LAYERED_PIXELS = 8_000_000;

type Viewport = Drawing['viewport'];

export interface PageDrawing {
  view: PageView;
  /** The total one. */
  rotation: number;
  /** Pixels of the canvas per point. */
  scale: number;
  /** The canvas shows the page from here on, in its pixels. */
  corner?: Pick<Box, 'left' | 'top'>;
  /** Pixels of the canvas per pixel of the window. */
  pixelRatio: number;
  look: Look;
  /** The annotations that a layer draws or hides, by their `objectId`. */
  without?: readonly string[];
  underlay?: Underlay | undefined;
  /** Nothing but the page's own content is drawn. */
  withoutAnnotations?: boolean;
  /** On no ground, instead of white. Only for the plain look. */
  transparent?: boolean;
}

/** Draws a page into a new canvas, as much of it as that is large. It fails once `signal` is aborted. */
export async function drawPage(canvas: HTMLCanvasElement, wanted: PageDrawing, signal: AbortSignal) {
  const { view, scale, rotation, corner, pixelRatio, look } = wanted;
  const { prefs, colors } = look;
  const page = await enginePage(view.pdf, view.pageIndex);
  const target = contextOf(canvas);
  const viewport = viewportOf(page, scale, rotation, { ...corner, box: view.box });
  // A pass that fails ends the others.
  const over = new AbortController();
  const both = AbortSignal.any([signal, over.signal]);
  const drawing: Drawing = {
    page,
    viewport,
    contentConfig: view.contentConfig,
    prefs,
    annotations: wanted.withoutAnnotations ? () => false : annotationsOn(canvas, viewport, wanted.without),
    underlay: wanted.underlay,
    target,
    signal: both,
  };

  const text = parseColor(colors?.foreground ?? '') ?? [0, 0, 0];
  const background = parseColor(colors?.background ?? '') ?? [255, 255, 255];
  const recolor = colors && ((pixels: Pixels) => mapToTwoTones(pixels, text, background));
  try {
    if (colors && colors.scope !== 'all') {
      await renderInkColors(drawing, text, background, colors.scope === 'blackTextAndLines');
    } else if (needsLayers(prefs) && canvas.width * canvas.height <= MAX_LAYERED_PIXELS) {
      await renderSmoothed(drawing, pixelRatio, recolor);
    } else if (recolor) {
      const pixels = await pixelsOf(drawing);
      recolor(pixels);
      target.putImageData(new ImageData(pixels, canvas.width, canvas.height), 0, 0);
    } else {
      await paint(drawing, target, { transparent: wanted.transparent ?? false });
    }
  } finally {
    over.abort();
  }
}

/** A page may have thousands: those beside the part that is drawn would only take time. */
function annotationsOn({ width, height }: HTMLCanvasElement, viewport: Viewport, without: readonly string[] = []) {
  const isPart = width < Math.floor(viewport.width) || height < Math.floor(viewport.height);
  const leftOut = new Set(without);
  if (!isPart && leftOut.size === 0) return undefined;
  const isSeen = (rect: Rect) =>
    !!intersect(transformRect(viewport.transform as unknown as Matrix, rect), [0, 0, width, height]);
  return (id: string, rect: Rect | null) => !leftOut.has(id) && (!isPart || !rect || isSeen(rect));
}

import { inflate, intersect, type Size } from '../../../core/geometry/geometry';
import { displaySize, type PageSize, totalRotation } from '../../../core/geometry/pageSize';
import { type Box, boxOfRect, rectOfBox } from '../../../core/viewer/pageLayout';
import type { Off } from '../../../shared/signal';
import type { PageView } from '../editing/pageView';
import { loadOnce } from '../workers/loadOnce';
import { createCanvas, finishedCanvas, releaseCanvas } from './canvas';
import { holdPage } from './holdPage';
import { distanceFromView, inTurn } from './inTurn';
import {
  differsInAnnotations,
  isUpToDate,
  type KeptPicture,
  keepPicture,
  type PictureFacts,
  replacePicture,
  takePicture,
} from './keptPictures';
import type { Look } from './look';
import { numberOf } from './numberOf';
import type { Underlay } from './underlay';

export interface ShownPage {
  view: PageView;
  size: PageSize;
  /** Added to the page's own. */
  rotation: number;
  /** Pixels of the window per point. */
  scale: number;
  pixelRatio: number;
  look: Look;
  /** The annotations that a layer draws or hides, by their `objectId`. */
  without: readonly string[];
  underlay?: Underlay | undefined;
  /** A page that is not near shows what is kept of it, and is not drawn. */
  near: boolean;
  /** A thumbnail: it waits for the pages that are read. */
  minor?: boolean;
}

export type DrawingState = 'waiting' | 'drawn' | 'failed';

// A browser draws nothing at all on a canvas that is too large. A larger page gets a coarse picture, and over it a
// sharp one of the part in view.
const MAX_PIXELS = 16_000_000;
const MAX_SIDE = 16_000;
const COARSE_PIXELS = 4_000_000;
/** The sharp part reaches so far beyond the window. */
const DETAIL_MARGIN = 300;
const MINOR_RANK = 250;
/** A page that takes longer is seen while it is drawn. */
const GROW_AFTER_MS = 300;

export const loadDrawer = loadOnce(() => import('./drawPage'));

/** Pixels per point of the picture of a whole page. */
function wholeScale({ width, height }: Size, wanted: number) {
  const within = (pixels: number) => Math.min(Math.sqrt(pixels / (width * height)), MAX_SIDE / Math.max(width, height));
  return wanted <= within(MAX_PIXELS) ? wanted : within(COARSE_PIXELS);
}

/**
 * Keeps the picture of a page in `holder`, an element of the page's size. The picture that is there stays, stretched,
 * until the new one is whole.
 */
export function showPage(holder: HTMLElement, page: ShownPage, tell: (state: DrawingState) => void): Off {
  const { view, size, rotation, pixelRatio, look, without, underlay } = page;
  const shown = displaySize(size, rotation);
  const sharpScale = page.scale * pixelRatio;
  const wanted: PictureFacts = {
    pdf: view.pdf,
    pageIndex: view.pageIndex,
    rotation: totalRotation(size, rotation),
    box: String(size.view),
    scale: wholeScale(shown, sharpScale),
    lookKey: JSON.stringify([look, numberOf(view.contentConfig), underlay?.key]),
    without,
  };

  let picture = takePicture(wanted, holder);
  if (picture && picture.canvas.parentElement !== holder) holder.prepend(picture.canvas);
  const isReady = !!picture && isUpToDate(picture, wanted);
  tell(isReady ? 'drawn' : 'waiting');
  if (!page.near) {
    if (picture) keepPicture(picture);
    return () => {};
  }

  const leaving = new AbortController();
  const { signal } = leaving;
  // A page that is read is likely to be drawn again, at another zoom.
  const letGo = page.minor ? undefined : holdPage(view);

  /** Draws a part of the page, in pixels at a scale, and hands it over. `mayGrow`: no other picture is there meanwhile. */
  function draw(
    part: Box,
    scale: number,
    mayGrow: boolean,
    done: (canvas: HTMLCanvasElement) => void,
    stop = signal,
    old?: KeptPicture,
  ) {
    const rank = () => distanceFromView(holder) + (page.minor ? MINOR_RANK : 0);
    inTurn(rank, stop, async () => {
      const canvas = canvasFor(part, shown.width * scale, shown.height * scale);
      const growing = mayGrow ? setTimeout(() => stop.aborted || holder.prepend(canvas), GROW_AFTER_MS) : undefined;
      const giveUp = () => releaseCanvas(canvas);
      stop.addEventListener('abort', giveUp);
      const release = holdPage(view);
      try {
        const ratio = scale / page.scale;
        const drawing = {
          view,
          rotation: wanted.rotation,
          scale,
          corner: part,
          pixelRatio: ratio,
          look,
          without,
          underlay,
        };
        if (old) await (await import('./redrawPage')).redrawPage(canvas, drawing, old, stop);
        else await (await loadDrawer()).drawPage(canvas, drawing, stop);
        const finished = await finishedCanvas(canvas);
        if (stop.aborted) releaseCanvas(finished);
        else done(finished);
      } finally {
        clearTimeout(growing);
        giveUp();
        stop.removeEventListener('abort', giveUp);
        release();
      }
    }).catch(error => {
      if (stop.aborted) return;
      console.error(error);
      tell('failed');
    });
  }

  if (wanted.scale < sharpScale)
    followView(holder, pixelRatio, signal, (part, done, stop) => draw(part, sharpScale, false, done, stop));
  if (!isReady) {
    const pixels = (length: number) => Math.max(Math.round(length * wanted.scale), 1);
    const whole = { left: 0, top: 0, width: pixels(shown.width), height: pixels(shown.height) };
    const show = (canvas: HTMLCanvasElement) => {
      if (picture) replacePicture(picture, wanted);
      picture = { ...wanted, canvas };
      holder.prepend(canvas);
      tell('drawn');
    };
    const old = picture && differsInAnnotations(picture, wanted) ? picture : undefined;
    draw(whole, wanted.scale, !picture && !look.colors, show, signal, old);
  }

  return () => {
    leaving.abort();
    letGo?.();
    if (picture) keepPicture(picture);
  };
}

/** Placed by its share of the page, so that it follows a zoom; until then each of its pixels is one of the screen. */
function canvasFor({ left, top, width, height }: Box, pageWidth: number, pageHeight: number) {
  const canvas = createCanvas(width, height);
  Object.assign(canvas.style, {
    left: `${(100 * left) / pageWidth}%`,
    top: `${(100 * top) / pageHeight}%`,
    width: `${(100 * width) / pageWidth}%`,
    height: `${(100 * height) / pageHeight}%`,
  });
  return canvas;
}

/** Has the part in view drawn whenever the view has left what is sharp. */
function followView(
  holder: HTMLElement,
  pixelRatio: number,
  signal: AbortSignal,
  draw: (part: Box, done: (canvas: HTMLCanvasElement) => void, stop: AbortSignal) => void,
) {
  let detail: HTMLCanvasElement | undefined;
  let asked: { part: Box; drawing: AbortController } | undefined;

  function partInView(margin: number) {
    const { left, top, width, height } = holder.getBoundingClientRect();
    const seen = intersect([0, 0, width, height], inflate([-left, -top, innerWidth - left, innerHeight - top], margin));
    if (!seen) return null;
    const [x1, y1, x2, y2] = seen;
    const pixel = (length: number) => Math.round(length * pixelRatio);
    return boxOfRect([pixel(x1), pixel(y1), pixel(x2), pixel(y2)]);
  }

  function look() {
    const [seen, part] = [partInView(0), partInView(DETAIL_MARGIN)];
    if (!seen?.width || !seen.height || !part || signal.aborted) return;
    const covered = asked && intersect(rectOfBox(seen), rectOfBox(asked.part));
    if (String(covered) === String(rectOfBox(seen))) return;
    asked?.drawing.abort();
    asked = { part, drawing: new AbortController() };
    const show = (canvas: HTMLCanvasElement) => {
      if (detail) releaseCanvas(detail);
      detail = holder.appendChild(canvas);
    };
    draw(part, show, asked.drawing.signal);
  }

  addEventListener('scroll', look, { capture: true, passive: true, signal });
  addEventListener('resize', look, { signal });
  signal.addEventListener('abort', () => {
    asked?.drawing.abort();
    if (detail) releaseCanvas(detail);
  });
  // Once the view has found its place after a zoom.
  queueMicrotask(look);
}

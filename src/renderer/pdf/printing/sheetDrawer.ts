// Draws the sheets of a print: what a worker does with an engine of its own. At the resolution of a printer each would
// hold up the page.
import { intersect, type Matrix, type Rect, type Size, transformRect } from '../../../core/geometry/geometry';
import type { TiffOptions } from '../../../core/images/tiff/encodeTiff';
import type { MrcOptions } from '../../../core/mrc/mrcPage';
import { createQueue } from '../../../shared/queue';
import { annotationFilter } from '../drawing/operationFilters';
import type { Band } from '../exporting/images/bands';
import type { PictureOptions } from '../exporting/images/pictureOptions';
import {
  type EngineDocument,
  type EnginePage,
  enginePage,
  prepareEngine,
  startPdf,
  viewportOf,
} from '../opening/engine';
import { bytesOf } from '../opening/engineInWorker';
import { AnnotationMode } from '../opening/engineLibrary';

/** A plan gets a coarser picture: browsers draw on no larger one, and it has to leave room for all else. */
const MAX_PIXELS = 100_000_000;
const MAX_SIDE = 32_000;
/** To tell ink from background takes three times the memory. */
const MOST_SEPARATED = 32_000_000;

export interface SheetPicture {
  dpi?: number;
  /** In pixels, where there is no resolution. */
  width?: number;
  type: string;
  quality?: number;
  /** For a page of the document in place of a sheet. It is not turned then. */
  look?: PageLook;
}

export interface DrawnFile {
  bytes: Uint8Array;
  password?: string | undefined;
  /** By layer key: whether the screen shows it. */
  layers?: ReadonlyMap<string, boolean> | undefined;
}

/** How the document shows a page of a file. */
export interface PageLook {
  /** What is seen of it, where that is not what its file shows. */
  box: Rect | undefined;
  /** The annotations that are not drawn, by their `objectId`. */
  without: readonly string[];
  /** Of the other annotations, only the fields are drawn. */
  fieldsOnly?: boolean;
  /** Parts of the page that are blackened. */
  zones: readonly Rect[];
}

/** Rounded up, but not for a rounding error: one pixel more would blur all of the picture. */
const wholePixels = (length: number) => Math.ceil(length - 0.001);

let pdf: EngineDocument;
let layers: DrawnFile['layers'];
/** Fresh memory for each sheet would take longer than to draw a page of text. */
const canvas = new OffscreenCanvas(1, 1);
const inTurn = createQueue();

export const sheetDrawer = {
  /** Ahead of the file. */
  prepare: prepareEngine,

  /** For all who draw these sheets: each reads from it what it needs. */
  async share(bytes: Uint8Array) {
    return new Blob([bytes as Uint8Array<ArrayBuffer>]);
  },

  /** Answers how many sheets there are. */
  open: (file: Blob, { password, layers: shown }: Omit<DrawnFile, 'bytes'> = {}) =>
    inTurn(async () => {
      layers = shown;
      ({ pdf } = await startPdf(bytesOf(file), password, { withoutFilters: true }));
      return pdf.numPages;
    }),

  /** A damaged file may have lost the page. */
  has: (index: number) =>
    enginePage(pdf, index).then(
      () => true,
      () => false,
    ),

  /** The size is in inches. */
  draw: (index: number, picture: SheetPicture) => inTurn(() => draw(index, picture)),

  /** As a page of a TIFF file. */
  encode: (index: number, options: TiffOptions) =>
    inTurn(async () => {
      const { dpi } = await paint(await enginePage(pdf, index), { dpi: options.dpi, isTurned: true });
      const { encodeTiffPage } = await import('../../../core/images/tiff/encodeTiff');
      const pen = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
      const { width, height, data: rgba } = pen.getImageData(0, 0, canvas.width, canvas.height);
      if (options.mode === 'bw') {
        const { blackenInk } = await import('../../../core/fax/blackenInk');
        blackenInk({ width, height, rgba });
      }
      return encodeTiffPage({ width, height, rgba }, { ...options, dpi });
    }),

  /** In pixels: the size of each sheet, as it is seen. A damaged file may have lost some. */
  sizes: async (resolution: Resolution) => {
    const sizes: Size[] = [];
    for (let index = 0; index < pdf.numPages; index++) {
      const page = await enginePage(pdf, index);
      sizes.push(pixelSize(page, dpiOf(page, resolution)));
    }
    return sizes;
  },

  /** Parts of a page, each small enough for the size: nothing for one that is hardly seen, or where the paper is white. */
  parts: (index: number, boxes: readonly Rect[], dpi: number, largest: Size) =>
    inTurn(async () => {
      const { transform } = await paint(await enginePage(pdf, index), { dpi, isTurned: true });
      const parts = boxes.map(box => cutOut(transformRect(transform, box), largest));
      return Promise.all(parts.map(part => part?.convertToBlob({ type: 'image/png' })));
    }),

  /** Rows of a page for a picture file of its own. */
  band: (index: number, band: Band, options: PictureOptions) =>
    inTurn(async () => {
      const page = await enginePage(pdf, index);
      const dpi = dpiOf(page, options);
      const { width, height } = pixelSize(page, dpi);
      const viewport = viewportOf(page, scaleFor(page, dpi), page.rotate, band);
      // As the screen shows it.
      await render(page, viewport, { width, height: band.rows }, { intent: 'display' });
      if (band.isLast) page.cleanup();
      const { codeBand } = await import('../exporting/images/codeBand');
      return codeBand(canvas, { ...band, width, height }, options);
    }),

  /** For a compact copy: what the page itself draws, as it lies. Nothing for one that can't be drawn. */
  separate: (index: number, options: MrcOptions) =>
    inTurn(async () => {
      const rendering = { annotationMode: AnnotationMode.DISABLE, optionalContentConfigPromise: shownLayers() };
      const maxPixels = MOST_SEPARATED;
      const drawn = await enginePage(pdf, index)
        .then(page => paint(page, { dpi: options.dpi, maxPixels, rendering }))
        .catch(() => undefined);
      if (!drawn) return undefined;
      const { separateCanvas } = await import('../mrc/separateCanvas');
      return separateCanvas(canvas, { ...options, dpi: drawn.dpi });
    }),
};

async function draw(index: number, { width: wanted = 0, dpi, look, ...encoding }: SheetPicture) {
  const page = await enginePage(pdf, index);
  const { width, height, transform } = await paint(page, {
    dpi: dpi ?? (72 * wanted) / viewportOf(page, 1, page.rotate).width,
    isTurned: !look,
    box: look?.box,
    rendering: look && {
      operationsFilter: await annotationsOf(page, look),
      optionalContentConfigPromise: printedLayers(),
    },
  });
  if (look) blacken(transform, look.zones);
  return { blob: await canvas.convertToBlob(encoding), width, height };
}

interface Painting {
  dpi: number;
  maxPixels?: number;
  isTurned?: boolean;
  box?: Rect | undefined;
  rendering?: Partial<Parameters<EnginePage['render']>[0]> | undefined;
}

/** Onto the canvas. The size is in inches. */
async function paint(page: EnginePage, { maxPixels = MAX_PIXELS, isTurned, box, rendering, ...wanted }: Painting) {
  const viewAt = (scale: number) => viewportOf(page, scale, isTurned ? page.rotate : 0, { box });
  const { width, height } = viewAt(1 / 72);
  const finest = Math.min(Math.sqrt(maxPixels / (width * height)), MAX_SIDE / Math.max(width, height));
  const dpi = Math.min(wanted.dpi, finest);
  const viewport = viewAt(dpi / 72);
  await render(page, viewport, { width: wholePixels(viewport.width), height: wholePixels(viewport.height) }, rendering);
  page.cleanup();
  return { width, height, dpi, transform: viewport.transform as unknown as Matrix };
}

async function render(
  page: EnginePage,
  viewport: ReturnType<typeof viewportOf>,
  size: Size,
  rendering?: Painting['rendering'],
) {
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size);
  // For its layers too. The paper is white.
  const task = page.render({
    canvas: canvas as unknown as HTMLCanvasElement,
    viewport,
    intent: 'print',
    ...rendering,
  });
  await task.promise.catch(error => {
    // What it cut off would be missing on the next one too.
    canvas.width = canvas.height = 0;
    throw error;
  });
}

/** A part of what the canvas shows. */
function cutOut(box: Rect, largest: Size) {
  const seen = intersect(box, [0, 0, canvas.width, canvas.height]);
  if (!seen) return undefined;
  const [left, top, right, bottom] = seen;
  const [width, height] = [right - left, bottom - top];
  if (Math.min(width, height) < 2) return undefined;
  const scale = Math.min(1, largest.width / width, largest.height / height);
  const part = new OffscreenCanvas(Math.max(1, Math.round(width * scale)), Math.max(1, Math.round(height * scale)));
  const pen = part.getContext('2d') as OffscreenCanvasRenderingContext2D;
  // Two plans may differ in one small letter.
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(canvas, left, top, width, height, 0, 0, part.width, part.height);
  const { data } = pen.getImageData(0, 0, part.width, part.height);
  return data.every(share => share === 255) ? undefined : part;
}

type Resolution = Pick<PictureOptions, 'dpi' | 'mostPixels'>;

/** In pixels per unit of the page, which may be several points. */
const scaleFor = ({ userUnit }: EnginePage, dpi: number) => (dpi / 72) * userUnit;

function dpiOf(page: EnginePage, { dpi, mostPixels = Infinity }: Resolution) {
  const { width, height } = viewportOf(page, scaleFor(page, dpi), page.rotate);
  return dpi * Math.min(1, Math.sqrt(mostPixels / (width * height)));
}

function pixelSize(page: EnginePage, dpi: number): Size {
  const { width, height } = viewportOf(page, scaleFor(page, dpi), page.rotate);
  return { width: wholePixels(width), height: wholePixels(height) };
}

const bothLayers = () =>
  Promise.all([pdf.getOptionalContentConfig(), pdf.getOptionalContentConfig({ intent: 'print' })]);

/** As the screen shows them. */
async function shownLayers() {
  const [shown, printed] = await bothLayers();
  for (const [id, { visible }] of shown) printed.setVisibility(id, visible, false);
  return printed;
}

/** As the screen shows them, but for those of which the file says that a print differs. */
async function printedLayers() {
  const [shown, printed] = await bothLayers();
  for (const [id, isVisible] of layers ?? []) {
    if (shown.getGroup(id)?.visible === printed.getGroup(id)?.visible) printed.setVisibility(id, isVisible, false);
  }
  return printed;
}

async function annotationsOf(page: EnginePage, { without, fieldsOnly }: PageLook) {
  const own: { id: string; subtype: string }[] = await page.getAnnotations({ intent: 'print' });
  const others = own.filter(({ subtype }) => fieldsOnly && subtype !== 'Widget');
  const hidden = new Set([...without, ...others.map(({ id }) => id)]);
  return annotationFilter(id => !hidden.has(id));
}

function blacken(transform: Matrix, zones: readonly Rect[]) {
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.resetTransform();
  context.fillStyle = 'black';
  for (const zone of zones) {
    const [x1, y1, x2, y2] = transformRect(transform, zone);
    const [left, top] = [Math.floor(x1), Math.floor(y1)];
    context.fillRect(left, top, Math.ceil(x2) - left, Math.ceil(y2) - top);
  }
}

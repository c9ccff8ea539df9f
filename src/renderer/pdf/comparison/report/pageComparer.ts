// Draws pages of two versions and compares their pictures: what a worker does with an engine of its own.
import type { PagePicture } from '../../../../core/comparison/report/report';
import type { PlaceCompared } from '../../../../core/comparison/report/visualReport';
import { AT_A_GLANCE, rulesOf, type VisualOptions } from '../../../../core/comparison/visual/precision';
import { visualDiff } from '../../../../core/comparison/visual/visualDiff';
import { type Matrix, type Rect, type Size, transformRect } from '../../../../core/geometry/geometry';
import { createQueue } from '../../../../shared/queue';
import { annotationFilter } from '../../drawing/operationFilters';
import { type EngineDocument, type EnginePage, enginePage, startPdf, viewportOf } from '../../opening/engine';
import { bytesOf } from '../../opening/engineInWorker';
import { handOver } from '../../workers/handOver';

/** The file of a version that is compared. */
export interface ComparedFile {
  blob: Blob;
  password?: string | undefined;
}

/** Pages count from 0; null where a version has none. */
export type PagesToDraw = readonly [number | null, number | null];

/** What is marked for redaction on a page of the document is covered where the reference has it, too. */
export interface PageCovers {
  /** The rank of the reference among the two files. */
  reference: 0 | 1;
  /** On the page of the document: the same places are covered. */
  zones: readonly Rect[];
  /** The same words, on the page of the reference. */
  words: readonly Rect[];
}

const QUALITY = 0.85;
/** A plan is drawn more coarsely. */
const MOST_PIXELS = 16_000_000;
/** In points. Programs round the sizes of paper differently: such pages are compared as they are. */
const SAME_SIZE = 2;

let versions: readonly EngineDocument[] = [];
/** Fresh memory for each page would take longer than to draw some. */
const canvases = [new OffscreenCanvas(1, 1), new OffscreenCanvas(1, 1)] as const;
const inTurn = createQueue();

export const pageComparer = {
  /** Answers how many pages each has. */
  open: (files: readonly ComparedFile[]) =>
    inTurn(async () => {
      const started = await Promise.all(
        files.map(({ blob, password }) => startPdf(bytesOf(blob), password, { withoutFilters: true, shared: true })),
      );
      versions = started.map(({ pdf }) => pdf);
      return versions.map(({ numPages }) => numPages);
    }),

  /** The page of the reference, and that of the document. */
  compare: (pages: PagesToDraw, options: VisualOptions, covers?: PageCovers): Promise<PlaceCompared> =>
    inTurn(async () => {
      const rules = rulesOf(options.precision);
      const { scale } = rules;
      const [reference, document] = await Promise.all(pages.map(pageOf));
      // Each file waits for its engine most of the time.
      const [other, shown] = await Promise.all([
        reference && draw(reference, 0, { scale, ...options, like: document }),
        document && draw(document, 1, { scale, ...options }),
      ]);
      if (covers) cover([other, shown], covers);
      if (!shown) return handOver({ status: 'removed', reference: other && (await pictureOn(0, other)) });
      if (!other) return handOver({ status: 'added', document: await pictureOn(1, shown) });
      const { zones, share } = visualDiff(pixelsOf(0), pixelsOf(1), rules);
      const status = zones.length ? 'different' : 'identical';
      if (status === 'identical' && !options.showIdentical) return { status };
      const [before, now] = [await pictureOn(0, other), await pictureOn(1, shown)];
      return handOver({ status, zones, share, reference: before, document: now });
    }),

  /** Whether the page, which both have, looks otherwise at a glance. */
  differ: (index: number): Promise<boolean> =>
    inTurn(async () => {
      const draws = versions.map(async (pdf, version) =>
        draw(await enginePage(pdf, index), version, { scale: AT_A_GLANCE.scale, ignoreComments: false }),
      );
      await Promise.all(draws);
      return visualDiff(pixelsOf(0), pixelsOf(1), AT_A_GLANCE).zones.length > 0;
    }),

  /** Draws both pages, each as it is, without their comments. */
  draw: (pages: PagesToDraw, scale: number, covers?: PageCovers): Promise<(PagePicture | undefined)[]> =>
    inTurn(async () => {
      const matrices: (Matrix | undefined)[] = [];
      for (const [version, page] of (await Promise.all(pages.map(pageOf))).entries())
        matrices.push(page && (await draw(page, version, { scale, ignoreComments: true })));
      if (covers) cover(matrices, covers);
      const pictures: (PagePicture | undefined)[] = [];
      for (const [version, matrix] of matrices.entries()) pictures.push(matrix && (await pictureOn(version, matrix)));
      return handOver(pictures);
    }),
};

async function pageOf(index: number | null, version: number) {
  const pdf = versions[version];
  return index === null || !pdf ? undefined : enginePage(pdf, index);
}

interface Drawing {
  scale: number;
  ignoreComments: boolean;
  /** The page that gives the picture its size, in place of the one that is drawn. */
  like?: EnginePage | undefined;
}

/** Onto the canvas of its version. Gives the way there from page space. */
async function draw(page: EnginePage, version: number, { scale: wanted, ignoreComments, like = page }: Drawing) {
  const full = viewportOf(like, 1, like.rotate);
  const scale = Math.min(wanted, Math.sqrt(MOST_PIXELS / (full.width * full.height)));
  const { width, height } = viewportOf(like, scale, like.rotate);
  const canvas = canvases[version] as OffscreenCanvas;
  Object.assign(canvas, { width: Math.max(1, Math.round(width)), height: Math.max(1, Math.round(height)) });

  const own = viewportOf(page, scale, page.rotate);
  const [k, left, top] = placeIn({ width, height }, own, page.rotate, SAME_SIZE * scale);
  const viewport = viewportOf(page, scale * k, page.rotate, { left: -left, top: -top });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('the browser gives no canvas to draw on');
  // Small differences between two exports' fonts would move the stems of all letters otherwise.
  context.textRendering = 'geometricPrecision';
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.save();
  // What lies beyond the edges of a smaller page is not seen.
  context.beginPath();
  context.rect(left, top, own.width * k, own.height * k);
  context.clip();
  await page.render({
    canvas: null,
    canvasContext: context as unknown as CanvasRenderingContext2D,
    viewport,
    ...(ignoreComments && { operationsFilter: await withoutComments(page) }),
  }).promise;
  context.restore();
  page.cleanup();
  return viewport.transform as unknown as Matrix;
}

/** `matrices` lead from the pages to their canvases. */
function cover(matrices: readonly (Matrix | undefined)[], { reference, zones, words }: PageCovers) {
  const context = canvases[reference].getContext('2d');
  const [own, ofDocument] = [matrices[reference], matrices[1 - reference]];
  if (!context || !own) return;
  context.fillStyle = 'black';
  const fill = (matrix: Matrix, rect: Rect) => {
    const [x1, y1, x2, y2] = transformRect(matrix, rect);
    context.fillRect(x1, y1, x2 - x1, y2 - y1);
  };
  for (const rect of words) fill(own, rect);
  if (ofDocument) for (const rect of zones) fill(ofDocument, rect);
}

/** How much larger a page is drawn, and where. */
function placeIn(room: Size, page: Size, rotation: number, tolerance: number) {
  const [dx, dy] = [room.width - page.width, room.height - page.height];
  if (Math.max(Math.abs(dx), Math.abs(dy)) <= tolerance) {
    // The corner from which its places count stays where it is: a shift by a part of a pixel would blur each letter.
    return [1, rotation === 180 || rotation === 270 ? dx : 0, rotation === 0 || rotation === 270 ? dy : 0] as const;
  }
  const k = Math.min(room.width / page.width, room.height / page.height);
  return [k, (room.width - k * page.width) / 2, (room.height - k * page.height) / 2] as const;
}

/** Fields and links are none. */
async function withoutComments(page: EnginePage) {
  const annotations: { id: string; subtype: string }[] = await page.getAnnotations();
  const kept = new Set(annotations.flatMap(({ id, subtype }) => (/^(Widget|Link)$/.test(subtype) ? [id] : [])));
  return annotationFilter(id => kept.has(id));
}

function pixelsOf(version: number) {
  const canvas = canvases[version] as OffscreenCanvas;
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  return context.getImageData(0, 0, canvas.width, canvas.height);
}

async function pictureOn(version: number, matrix: Matrix): Promise<PagePicture> {
  const canvas = canvases[version] as OffscreenCanvas;
  const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  return { jpeg: new Uint8Array(await file.arrayBuffer()), width: canvas.width, height: canvas.height, matrix };
}

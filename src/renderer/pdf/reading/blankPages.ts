// Finds the pages that show nothing, without holding up the window.
import type { PageRef } from '../../../core/document/pageRef';
import { displaySize } from '../../../core/document/pageSize';
import type { Pixels } from '../../../core/viewer/pixels/pixels';
import { createCanvas, releaseCanvas } from '../drawing/canvas';
import { drawPage } from '../drawing/drawPage';
import { holdPage } from '../drawing/holdPage';
import { createPauses } from '../drawing/inTurn';
import { PLAIN_LOOK } from '../drawing/look';
import { stripsOf } from '../drawing/stripsOf';
import { type PageView, pageViewFor } from '../editing/pageView';
import { enginePage, startPdf } from '../opening/engine';
import { type DocumentSource, sizeIn } from '../opening/source';
import { callWorker } from '../workers/callWorker';
import type { BlankJudge } from './blankWorker';
import { readFragments } from './pageText';

/** At it a pencilled word still shows. */
const POINTS_PER_INCH = 100;
const MAX_PIXELS = 4_000_000;

/**
 * The numbers of the blank pages, from 1. A page that has a text, a comment, a field or an object is none, nor is one
 * that can't be drawn.
 */
export async function blankPages(
  pages: readonly PageRef[],
  source: (id: string) => DocumentSource | undefined,
  signal = new AbortController().signal,
  onPage: (done: number) => void = () => {},
): Promise<number[]> {
  const judge = startJudge();
  const coarse = openCoarse();
  // A new one for each page would hold up the window with its memory.
  const canvas = createCanvas(0, 0);
  const pause = createPauses();
  const blank: number[] = [];
  try {
    for (const [index, page] of pages.entries()) {
      await pause();
      const file = source(page.sourceId);
      const picture =
        file &&
        !hasAdditions(page) &&
        (await pictureToJudge(page, file, coarse.viewOf, canvas, signal).catch(() => null));
      signal.throwIfAborted();
      if (picture && (await judge.isBlank(...picture))) blank.push(index + 1);
      onPage(index + 1);
    }
    return blank;
  } finally {
    judge.end();
    coarse.end();
    releaseCanvas(canvas);
  }
}

const hasAdditions = ({ annotations, objects, fields, newLinks, ocrWords, redactions }: PageRef) =>
  [annotations, objects, newLinks, ocrWords, redactions].some(list => list.length > 0) ||
  fields.some(({ deleted }) => !deleted);

/** Nothing for a page that has a text or annotations of its own. */
async function pictureToJudge(
  page: PageRef,
  file: DocumentSource,
  coarse: CoarseView,
  canvas: HTMLCanvasElement,
  signal: AbortSignal,
) {
  const view = await pageViewFor(page, file);
  const { visible } = await readFragments(await enginePage(view.pdf, view.pageIndex));
  if (visible.length > 0 || (await hasOwnAnnotations(page, file))) return null;
  const toDraw = view.pdf === file.pdf ? await coarse(view, file) : view;
  const letGo = holdPage(toDraw);
  return pictureOf(page, file, toDraw, canvas, signal).finally(letGo);
}

type CoarseView = (view: PageView, file: DocumentSource) => Promise<PageView>;

/** Opens the files once more, with images that are no larger than is needed here. */
function openCoarse() {
  const opened = new Map<DocumentSource, ReturnType<typeof startPdf>>();
  async function open({ bytes, password, sizes }: DocumentSource) {
    const largest = sizes.reduce((most, { width, height }) => Math.max(most, width * height), 0);
    const drawn = Math.min(largest * (POINTS_PER_INCH / 72) ** 2, MAX_PIXELS);
    // An image that is halved must not fall below the resolution of the picture.
    const maxImagePixels = Math.ceil(4 * drawn);
    const { forEngine } = await import('../opening/readSource');
    const given = await forEngine(bytes, password);
    return startPdf(given.bytes, given.password, { maxImagePixels });
  }
  const viewOf: CoarseView = async (view, file) => {
    const opening = opened.get(file) ?? open(file);
    opened.set(file, opening);
    return opening.then(
      ({ pdf }) => ({ ...view, pdf }),
      () => view,
    );
  };
  const end = () => {
    for (const opening of opened.values()) opening.then(({ destroy }) => destroy()).catch(() => {});
  };
  return { viewOf, end };
}

/** Those of its file that the user has not removed. */
async function hasOwnAnnotations({ pageIndex, takenComments = [], fields }: PageRef, { pdf }: DocumentSource) {
  const gone = new Set([
    ...takenComments.map(({ annotationId }) => annotationId),
    ...fields.map(({ origin }) => origin),
  ]);
  const own: { id: string; subtype: string }[] = await (await enginePage(pdf, pageIndex)).getAnnotations();
  return own.some(({ id, subtype }) => !['Link', 'Popup'].includes(subtype) && !gone.has(id));
}

async function pictureOf(
  page: PageRef,
  file: DocumentSource,
  view: PageView,
  canvas: HTMLCanvasElement,
  signal: AbortSignal,
): Promise<Parameters<BlankJudge['isBlank']> | null> {
  const size = sizeIn(file, page);
  if (!size) return null;
  const { width, height } = displaySize(size, 0);
  const scale = Math.min(POINTS_PER_INCH / 72, Math.sqrt(MAX_PIXELS / (width * height)));
  canvas.width = Math.ceil(width * scale);
  canvas.height = Math.ceil(height * scale);
  const without = page.takenComments?.map(({ annotationId }) => annotationId);
  await drawPage(canvas, { view, rotation: size.rotate, scale, pixelRatio: 1, look: PLAIN_LOOK, without }, signal);
  const strips: Pixels[] = [];
  for await (const { pixels } of stripsOf(canvas)) strips.push(pixels);
  return [strips, canvas.width, canvas.height, (scale * 72) / 25.4];
}

/** The pixels go over to the worker. */
function startJudge() {
  const worker = new Worker(new URL('./blankWorker.ts', import.meta.url), { type: 'module' });
  const { call, end } = callWorker<BlankJudge>(worker, {
    transfer: ({ values }) => values[0].map(({ buffer }) => buffer),
  });
  return {
    isBlank: (...values: Parameters<BlankJudge['isBlank']>) => call('isBlank', ...values),
    end,
  };
}

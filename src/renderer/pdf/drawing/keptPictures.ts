// The pictures of pages that are no longer near the view, so that going back to them is immediate.
import { type EngineDocument, onDocumentEnded } from '../opening/engine';
import { finishedCanvas, releaseCanvas } from './canvas';

export interface PictureFacts {
  pdf: EngineDocument;
  pageIndex: number;
  /** The total one. */
  rotation: number;
  /** What it shows of the page. */
  box: string;
  /** Pixels per point. */
  scale: number;
  /** All else that it depends on, but for annotations. */
  lookKey: string;
  /** The annotations that are left out. */
  without: readonly string[];
}

export interface KeptPicture extends PictureFacts {
  canvas: HTMLCanvasElement;
}

/** Of pixels. */
const BUDGET_BYTES = 96 * 1024 ** 2;
/** However small they are. */
const MAX_COUNT = 400;

/** In the order in which the view has left them: the first is the farthest. */
const kept = new Set<KeptPicture>();

/** The pictures that were in the window since they were last in `shedCopies`. */
const seen = new Set<KeptPicture>();
/** After the last one has left the view. */
const REST_MS = 1000;
let resting: ReturnType<typeof setTimeout> | undefined;

const bytesOf = ({ canvas }: KeptPicture) => 4 * canvas.width * canvas.height;

const showsSamePart = (a: PictureFacts, b: PictureFacts) => a.rotation === b.rotation && a.box === b.box;

const showsPage = (a: PictureFacts, b: PictureFacts) =>
  a.pdf === b.pdf && a.pageIndex === b.pageIndex && showsSamePart(a, b) && a.lookKey === b.lookKey;

const showsSame = (a: PictureFacts, b: PictureFacts) => showsPage(a, b) && String(a.without) === String(b.without);

export const isUpToDate = (picture: KeptPicture, wanted: PictureFacts) =>
  picture.scale === wanted.scale && showsSame(picture, wanted);

/** Whether only comments have gone or come back since the picture was drawn. */
export const differsInAnnotations = (picture: KeptPicture, wanted: PictureFacts) =>
  picture.scale === wanted.scale && showsPage(picture, wanted);

/** Keeps a picture. Its canvas may stay where it is, until it is released. */
export function keepPicture(picture: KeptPicture) {
  kept.add(picture);
  // A page that is only drawn anew takes its picture back first.
  queueMicrotask(keepWithinBudget);
  seen.add(picture);
  clearTimeout(resting);
  resting = setTimeout(() => shedCopies().catch(console.error), REST_MS);
}

/** The browser holds a second copy of what a canvas has shown, for as long as there is that canvas. */
async function shedCopies() {
  for (const picture of seen) {
    // Pages beside the view stay in the window for a while.
    if (kept.has(picture) && picture.canvas.isConnected) continue;
    seen.delete(picture);
    if (!kept.has(picture)) continue;
    const { canvas } = picture;
    const copy = await finishedCanvas(canvas);
    const isFree = kept.has(picture) && !canvas.isConnected;
    if (isFree) picture.canvas = copy;
    releaseCanvas(isFree ? canvas : copy);
  }
}

/** The wanted picture; else one to show until that is drawn: what the holder has, or the same page at another size. */
export function takePicture(wanted: PictureFacts, holder: Element): KeptPicture | undefined {
  const all = [...kept];
  const own = all.find(({ canvas }) => canvas.parentElement === holder);
  const picture =
    [own, ...all].find(picture => picture && isUpToDate(picture, wanted)) ??
    (own && showsSamePart(own, wanted) ? own : undefined) ??
    all.findLast(
      picture => showsSame(picture, wanted) && picture.scale < 2.5 * wanted.scale && !picture.canvas.isConnected,
    );
  if (picture) kept.delete(picture);
  if (own && own !== picture) replacePicture(own, wanted);
  return picture;
}

/** Another one is shown in its place. What the page was before an edit is kept for undo. */
export function replacePicture(old: KeptPicture, { pdf }: PictureFacts) {
  if (old.pdf === pdf) return release(old);
  old.canvas.remove();
  keepPicture(old);
}

function release(picture: KeptPicture) {
  kept.delete(picture);
  releaseCanvas(picture.canvas);
}

function keepWithinBudget() {
  let bytes = [...kept].reduce((sum, picture) => sum + bytesOf(picture), 0);
  for (const picture of kept) {
    if (bytes <= BUDGET_BYTES && kept.size <= MAX_COUNT) return;
    bytes -= bytesOf(picture);
    release(picture);
  }
}

onDocumentEnded(pdf =>
  // The pages of a closed document leave the view first.
  setTimeout(() => {
    for (const picture of kept) if (picture.pdf === pdf) release(picture);
  }),
);

import type { PDFDocumentProxy, PDFPageProxy, PDFWorker } from 'pdfjs-dist';
import { intersect, type Rect } from '../../../core/geometry/geometry';
import { type PageSize, pageSize, withUnit } from '../../../core/geometry/pageSize';
import { Signal } from '../../../shared/signal';
import { loadOnce } from '../workers/loadOnce';
import { nextTask } from '../workers/nextTask';
import { unlessAborted } from '../workers/unlessAborted';

declare global {
  /** The page of a tab starts the first worker before its scripts are there. */
  var engineWorker: Worker | undefined;
}

export type EngineDocument = PDFDocumentProxy;
export type EnginePage = PDFPageProxy;
/** Which layers of a document are shown. It stays the same object when that changes. */
export type ContentConfig = Awaited<ReturnType<EngineDocument['getOptionalContentConfig']>>;

interface StartedPdf {
  pdf: EngineDocument;
  /** Who has opened a document ends it. This never fails. */
  destroy(): Promise<void>;
}

export interface LoadedPdf extends StartedPdf {
  /** One for each page. */
  sizes: readonly PageSize[];
}

interface LoadOptions {
  enableXfa?: boolean;
  /** In one worker with all others that ask for this: forty small documents would take eight times the memory. */
  shared?: boolean;
  /** The document that gets the fonts, and has to have the canvases too. */
  ownerDocument?: Document;
  /** Larger images come smaller, by half, by a quarter…: the page would be held up by drawing all of a scan. */
  maxImagePixels?: number;
  /** Aborted, it gives up a file that is still being opened. */
  signal?: AbortSignal;
  /** For a worker, where the browser has none for drawings: the engine then changes the pixels itself. */
  withoutFilters?: boolean;
}

/** A large file need not stand in one piece. */
export type FileBytes = Pick<Uint8Array, 'length' | 'slice'>;

const loadEngine = loadOnce(() => import('./engineLibrary'));
const loadMending = loadOnce(() => import('./mendedFile'));

/** A worker that does not answer is ended all the same. */
const PATIENCE_AT_END_MS = 2000;

/** A larger file is handed to the engine in parts, as it asks for them: a copy of all would hold up the page. */
export const MAX_WHOLE_BYTES = 16 * 1024 * 1024;
const PART_BYTES = 256 * 1024;
/** Of a scan, the first page often stands at the beginning. */
const PARTS_UNASKED = 4;
const COPIED_AT_ONCE = 1024 * 1024;

/** A picture of a few KB may unfold to more than there is memory. The largest plan at 600 dpi has fewer pixels. */
const MOST_IMAGE_PIXELS = 600_000_000;

/** What a canvas of the browser holds. The engine would look for it with a dozen canvases of up to a gigabyte. */
const MOST_CANVAS_PIXELS = 2 ** 28;

interface OpenedFile {
  bytes: FileBytes;
  password: string | undefined;
}
const files = new WeakMap<EngineDocument, OpenedFile>();
/** For a worker that is to open the same. */
export const fileOf = (pdf: EngineDocument) => files.get(pdf);

const ended = new Signal<[EngineDocument]>();
export const onDocumentEnded = ended.on;

// Each document has a worker of its own: its end gives back all the memory, and a file that hangs holds up no other.
let spareWorker: PDFWorker | undefined;

/** A worker for several documents. It ends with the last of them. */
let shared: { worker: PDFWorker; documents: number } | undefined;

/** Starts a worker ahead of the first document. */
export async function prepareEngine() {
  const library = await loadEngine();
  spareWorker ??= createWorker(library);
}

function createWorker({ PDFWorker }: typeof import('./engineLibrary')) {
  const port = globalThis.engineWorker;
  globalThis.engineWorker = undefined;
  return PDFWorker.create({ verbosity: 0, port });
}

function endWorker(worker: PDFWorker) {
  const { port } = worker;
  worker.destroy();
  // The engine leaves alone one that it has not started.
  port?.terminate();
}

export async function loadPdf(bytes: Uint8Array, password?: string, options?: LoadOptions): Promise<LoadedPdf> {
  const started = await startPdf(bytes, password, options);
  try {
    return { ...started, sizes: await readSizes(started.pdf) };
  } catch (error) {
    await started.destroy();
    throw error;
  }
}

/**
 * Without a look at its pages, each of which takes the engine a tenth of a millisecond. Our own reader finds pages in
 * damaged files that the engine gives up: it gets those in a new file.
 */
export async function startPdf(bytes: FileBytes, password?: string, options: LoadOptions = {}): Promise<StartedPdf> {
  return start(bytes, password, options).catch(async error => {
    if (error.name !== 'InvalidPDFException') throw error;
    const { mendedFile } = await loadMending();
    const mended = await mendedFile(await copyOf(bytes), password).catch(() => undefined);
    if (!mended) throw error;
    return start(mended, undefined, options);
  });
}

async function start(bytes: FileBytes, password: string | undefined, options: LoadOptions): Promise<StartedPdf> {
  const library = await loadEngine();
  const { getDocument, PDFDataRangeTransport } = library;
  const { worker, leave } = options.shared ? joinWorker(library) : takeWorker(library);
  const inParts = () => {
    // Of equal size, so that what stands at the end comes together.
    const rangeChunkSize = Math.ceil(bytes.length / Math.round(bytes.length / PART_BYTES));
    const range = new PDFDataRangeTransport(bytes.length, bytes.slice(0, PARTS_UNASKED * rangeChunkSize));
    range.requestDataRange = (begin, end) => range.onDataRange(begin, bytes.slice(begin, end));
    return { range, rangeChunkSize, disableAutoFetch: true, disableStream: true };
  };
  // The first document of a worker settles it for all.
  const { maxImagePixels = options.shared ? undefined : MOST_CANVAS_PIXELS } = options;
  const folder = (name: string) => `${location.origin}/pdfjs/${name}/`;
  const task = getDocument({
    worker,
    ...(bytes.length > MAX_WHOLE_BYTES
      ? inParts()
      : // The engine takes the memory away.
        { data: await copyOf(bytes) }),
    password,
    enableXfa: options.enableXfa,
    maxImageSize: MOST_IMAGE_PIXELS,
    canvasMaxAreaInBytes: maxImagePixels && 4 * maxImagePixels,
    ownerDocument: options.ownerDocument as HTMLDocument | undefined,
    FilterFactory: options.withoutFilters ? NoFilters : undefined,
    fontExtraProperties: true,
    cMapUrl: folder('cmaps'),
    standardFontDataUrl: folder('standard_fonts'),
    wasmUrl: folder('wasm'),
    iccUrl: folder('iccs'),
    // The engine's warnings quote the document.
    verbosity: 0,
  });

  let pdf: EngineDocument | undefined;
  async function destroy() {
    if (pdf) ended.emit(pdf);
    await Promise.race([task.destroy().catch(() => {}), new Promise(end => setTimeout(end, PATIENCE_AT_END_MS))]);
    leave();
    // The engine does so only once its worker has answered: until then, the window would keep them.
    pdf?._transport.fontLoader.clear();
  }
  try {
    pdf = await unlessAborted(options.signal, task.promise);
    files.set(pdf, { bytes, password });
    return { pdf, destroy };
  } catch (error) {
    await destroy();
    throw error;
  }
}

const none = () => 'none';
/** What a drawing on white paper asks for. */
class NoFilters {
  addFilter = none;
  addAlphaFilter = none;
  addLuminosityFilter = none;
  addKnockoutFilter = none;
  destroy() {}
}

/** In pieces: the page answers between them. */
export async function copyOf(bytes: FileBytes) {
  const copy = new Uint8Array(bytes.length);
  for (let at = 0; at < bytes.length; at += COPIED_AT_ONCE) {
    if (at) await nextTask();
    const end = Math.min(at + COPIED_AT_ONCE, bytes.length);
    copy.set(bytes instanceof Uint8Array ? bytes.subarray(at, end) : bytes.slice(at, end), at);
  }
  return copy;
}

function takeWorker(library: typeof import('./engineLibrary')) {
  const worker = spareWorker ?? createWorker(library);
  spareWorker = undefined;
  return { worker, leave: () => endWorker(worker) };
}

function joinWorker(library: typeof import('./engineLibrary')) {
  shared ??= { worker: takeWorker(library).worker, documents: 0 };
  const joined = shared;
  joined.documents++;
  // A worker that ends before it is ready has nobody to tell.
  joined.worker.promise.catch(() => {});
  function leave() {
    if (--joined.documents > 0) return;
    endWorker(joined.worker);
    if (shared === joined) shared = undefined;
  }
  return { worker: joined.worker, leave };
}

/** Starts the shared worker ahead of its documents, and keeps it from ending between them, until the result is called. */
export async function holdSharedWorker() {
  return joinWorker(await loadEngine()).leave;
}

const LETTER = pageSize([0, 0, 612, 792]);

/** A page that the file has lost takes no other with it: it is as large as the one before. */
export async function readSizes(pdf: EngineDocument): Promise<PageSize[]> {
  const pages = await Promise.allSettled(Array.from({ length: pdf.numPages }, (_, index) => enginePage(pdf, index)));
  const [first] = pages;
  if (first?.status === 'rejected' && pages.every(page => page.status === 'rejected')) throw first.reason;
  let last = LETTER;
  return pages.map(page => {
    if (page.status === 'rejected') return last;
    last = sizeOfPage(page.value) ?? last;
    return last;
  });
}

/** The size of a page; nothing where its box is no box. */
export function sizeOfPage({ view, rotate, userUnit }: EnginePage) {
  const box = view as unknown as Rect;
  return box.every(Number.isFinite) && intersect(box, box) ? withUnit(pageSize(box, rotate), userUnit) : undefined;
}

/** We count pages from 0. */
export const enginePage = (pdf: EngineDocument, pageIndex: number) => pdf.getPage(pageIndex + 1);

/**
 * Take every viewport from here. The engine would multiply the scale by the page's /UserUnit, which neither its `view`
 * nor our layers know of. `rotation` is the total one; `left` and `top` are pixels that are cut off; `box`
 * is what is seen of the page, where that is not what its file shows.
 */
export function viewportOf(
  { getViewport, view, userUnit }: EnginePage,
  scale: number,
  rotation: number,
  { left = 0, top = 0, box }: { left?: number; top?: number; box?: Rect | undefined } = {},
) {
  // `PageViewport` reads no more of the page than this.
  const seen = { view: box ?? view, userUnit } as unknown as EnginePage;
  return getViewport.call(seen, { scale: scale / userUnit, rotation, offsetX: -left, offsetY: -top });
}

/** A reading that is done once for each page of each file, be it a failure. */
export function oncePerIndex<File extends object, Result>(read: (file: File, pageIndex: number) => Promise<Result>) {
  const readings = new WeakMap<File, Map<number, Promise<Result>>>();
  return (file: File, pageIndex: number): Promise<Result> => {
    const ofFile = readings.get(file) ?? new Map<number, Promise<Result>>();
    const reading = ofFile.get(pageIndex) ?? read(file, pageIndex);
    readings.set(file, ofFile.set(pageIndex, reading));
    return reading;
  };
}

export function oncePerPage<Result>(read: (page: EnginePage) => Promise<Result>) {
  return oncePerIndex((pdf: EngineDocument, pageIndex) => enginePage(pdf, pageIndex).then(read));
}

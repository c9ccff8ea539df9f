/*
 * Carries out build orders inside a worker. What the page sends lands in `files`; `takeBinaries`
 * moves it to a map of its own and `takeWords` keeps words by page, so both must come before the
 * `make` that needs them. `make` picks a handler by the order's type, hands over its result and
 * empties the maps. As all orders share these maps, the next one must not be sent until the last
 * is through. Handlers turn to the page through `ask`, for pictures, page numbers, known words and
 * the taking of parts.
 */
import qpdfUrl from '@neslinesli93/qpdf-wasm/dist/qpdf.wasm?url';
import type { BuildOptions, ProgressKind } from '../../../core/build/build';
import { buildParts } from '../../../core/build/buildParts';
import { buildPdfDetailed, buildUnwritten } from '../../../core/build/buildPdf';
import { combineFiles } from '../../../core/build/combineFiles';
import { measurePages } from '../../../core/build/measurePages';
import type { BinaryId } from '../../../core/document/binaries';
import { setLinearizer } from '../../../core/pdf/linearizePdf';
import { openPdf } from '../../../core/pdf/openPdf';
import { setPacker } from '../../../core/pdf/streams/deflate';
import { hasPdfHeader } from '../../../core/pdf/version';
import type { ImageCodec } from '../../../core/pictures/imageCodec';
import type { Pictures } from '../../../core/redaction/pictures';
import type { OcrWord } from '../../../core/text/ocrWord';
import { handOver } from '../workers/handOver';
import { loadOnce } from '../workers/loadOnce';
import { nowAndThen } from '../workers/nowAndThen';
import type { PageSide } from '../workers/workerMessages';
import type { BuildOrder, BuildPage } from './buildMessages';
import { packBeside } from './packBeside';
import { withWords } from './sentWords';

/** The page may be slower than this worker, whose memory must not fill up with parts. */
const MOST_WAITING = 4;

/**
 * The functions of `codec` share this loader, so `codec` can be given to any build without loading
 * anything until one of them is called.
 */
const loadCodec = loadOnce(async () => (await import('../pictures/codecBeside')).codecBeside());

/** What few builds need is loaded with its first use. */
const codec: ImageCodec = {
  resizeJpeg: async (...work) => (await loadCodec()).resizeJpeg(...work),
  resize: async (...work) => (await loadCodec()).resize(...work),
  encodeJpeg: async (...work) => (await loadCodec()).encodeJpeg(...work),
  encodeJpx: async (...work) => (await loadCodec()).encodeJpx(...work),
  brightnessOf: async (...work) => (await loadCodec()).brightnessOf(...work),
};

const drawThumbnails: BuildOptions['drawThumbnails'] = async (pdf, onProgress) =>
  (await import('./drawThumbnails')).drawThumbnails(pdf, onProgress);

/**
 * An order type added to `BuildOrder` won't compile until it has a handler with the matching
 * parameter.
 */
type Orders = {
  [Type in BuildOrder['type']]: (order: Extract<BuildOrder, { type: Type }>) => Promise<unknown>;
};

/** For a worker: it builds one document, or one after the other. */
export function createBuilder({ ask, files }: PageSide<BuildPage>) {
  const binaries = new Map<BinaryId, Uint8Array>();
  const words = new Map<string, readonly OcrWord[]>();
  const packer = packBeside();
  setPacker(packer.pack);
  setLinearizer(qpdfUrl);

  // Steps and progress are told without waiting for the page, so that reports don't hold up the
  // build.
  const onStep = (text: string) => void ask('onStep', text);
  const onProgress = nowAndThen((done, total, what?: ProgressKind) => void ask('onProgress', done, total, what));
  const pictures: Pictures = {
    // The page answers with a bitmap; turning it into a JPEG is done here, off the page's thread.
    page: async (page, zones) => jpegOf(await ask('pagePicture', page, zones)),
    unpack: async image => (await import('../pictures/unpackImage')).unpackImage(image),
    // The comparison brings no count of its own, so each of its calls is told as 0 of 1.
    differ: async (...files) =>
      (await import('./pagesDiffer')).pagesDiffer(...files, () => onProgress(0, 1, 'standard')),
  };
  // The page answers with a list; the set makes looking up single words quick.
  const knownWords = async (words: readonly string[]) => new Set(await ask('knownWords', words));
  // The first file to have arrived. Without any, an empty array is returned, so that handlers
  // needn't deal with `undefined`.
  const oneFile = () => files.values().next().value ?? new Uint8Array();

  const orders: Orders = {
    build: ({ pages, options }) =>
      buildPdfDetailed(files, pages, { ...options, binaries, onStep, onProgress, pictures, codec, drawThumbnails }),

    async parts({ parts, options }) {
      // Holds one promise for each part that the page is still taking.
      const waiting = new Set<Promise<void>>();
      for await (const part of buildParts(files, parts, { ...options, binaries, onStep, pictures })) {
        // With 4 parts under way, building pauses until one is taken. Each promise removes itself
        // from the set before it settles, so there is room when the race ends. If a taking fails,
        // the race rejects and the order ends.
        while (waiting.size === MOST_WAITING) await Promise.race(waiting);
        // `taking` may be named in its own callback, because that runs only after the assignment,
        // once the page has answered.
        const taking = ask('takePart', handOver(part, part.bytes)).finally(() => waiting.delete(taking));
        waiting.add(taking);
      }
      // Up to 4 parts may still be with the page after the last is built; the order counts as done
      // only when they are taken.
      await Promise.all(waiting);
    },

    async ask({ pages, options, about, question }) {
      const { answerBuilt } = await import('./answerBuilt');
      // The pages are made, and then looked at.
      const half = (before: number) => (done: number, total: number) => onProgress(before * total + done, 2 * total);
      // With a total of 8, 2 done is told as 2 of 16 while the pages are made, and as 10 of 16
      // while they are looked at.
      const doc = await buildUnwritten(files, pages, { ...options, binaries, onStep, onProgress: half(0), pictures });
      return answerBuilt(doc, about, question, half(1));
    },

    async file({ order, password, read }) {
      const tools = {
        onStep,
        onProgress,
        pictures,
        codec,
        numberPages: (pages: number) => ask('numberPages', pages),
        knownWords,
      };
      const { openAndBuild, buildReadPages } = await import('../../../core/batch/building/openAndBuild');
      if (!read) return openAndBuild(oneFile(), password, order, tools);
      // The binaries were sent ahead of the order, so they have to be put back into its options
      // here.
      return buildReadPages({ ...read, files, options: { ...read.options, binaries } }, order, tools);
    },

    combine({ files: wanted, options }) {
      // Each file is found under its rank as text, "0" for the first. A missing one becomes an
      // empty array and fails no lookup here.
      const given = wanted.map((file, rank) => ({ ...file, bytes: files.get(`${rank}`) ?? new Uint8Array() }));
      return combineFiles(given, { ...options, onStep });
    },

    async commentSummary({ pages, options }) {
      const { commentSummaryPdf } = await import('../../../core/comments/summary/sheets/commentSummaryPdf');
      const [flattened] = files.values();
      return { bytes: await commentSummaryPdf(flattened, pages, { ...options, onProgress }) };
    },

    measure: async ({ password, isProtected }) => measurePages(await openPdf(oneFile(), password), isProtected),

    // Failing to open gives 0 instead of an error, which matches what the order promises when the
    // number can't be told.
    count: ({ password }) =>
      openPdf(oneFile(), password).then(
        doc => doc.getPageCount(),
        () => 0,
      ),

    async largestPicture() {
      const { largestPicture } = await import('../../../core/pictures/largestPicture');
      // Only a failed opening is answered with `undefined`; an error thrown by `largestPicture`
      // still rejects.
      return openPdf(oneFile()).then(largestPicture, () => undefined);
    },

    async traces({ removed, fileName, password }) {
      const bytes = oneFile();
      // The content decides, not the file name: bytes without a PDF header are searched as text,
      // and then the password isn't used.
      if (hasPdfHeader(bytes)) {
        const { findTraces } = await import('../../../core/redaction/traces/findTraces');
        return findTraces(await openPdf(bytes, password), removed, fileName, knownWords);
      }
      const { findTracesInText } = await import('../../../core/redaction/traces/findTracesInText');
      return findTracesInText(bytes, removed, fileName, knownWords);
    },

    async versions({ question }) {
      const { answerVersions } = await import('../versions/answerVersions');
      return answerVersions(files, question);
    },

    async downsample({ options, password }) {
      const { downsampleFile } = await import('../../../core/build/finished/downsampleFile');
      const onImage = (done: number, total: number) => onProgress(done, total, 'images');
      return downsampleFile(oneFile(), options, codec, password, onImage);
    },
  };

  return {
    /** What has been sent so far are pictures and files that the records name. */
    async takeBinaries() {
      // Binaries and files come the same way, so only the moment of this call tells them apart. It
      // must follow the last binary and precede the first file: a file sent earlier would be moved
      // along and be missing from the build.
      for (const [id, bytes] of files) binaries.set(id as BinaryId, bytes);
      files.clear();
    },
    async takeWords(pageId: string, ofPage: readonly OcrWord[]) {
      words.set(pageId, ofPage);
    },
    async make(order: BuildOrder) {
      try {
        // Looking up by `order.type` loses the link between handler and order type, hence the
        // cast; `Orders` has already checked each pair.
        const make = orders[order.type] as (order: BuildOrder) => Promise<unknown>;
        // The `await` must stay inside the `try`: handlers read the maps while they run, and
        // without it `finally` would empty them at once.
        return handOver(await make(withWords(order, words)));
      } finally {
        // The next order may come here, too.
        for (const held of [files, binaries, words]) held.clear();
        packer.restart();
      }
    },
  };
}

async function jpegOf(bitmap: ImageBitmap) {
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  // This moves the pixels into the canvas and leaves the bitmap empty, so its size has to be read
  // before, as is done above.
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
  return new Uint8Array(await file.arrayBuffer());
}

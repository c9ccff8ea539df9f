// The worker of builds: of one, or of one after the other.
import qpdfUrl from '@neslinesli93/qpdf-wasm/dist/qpdf.wasm?url';
import type { BuildOptions, ProgressKind } from '../../../core/build/build';
import { buildParts } from '../../../core/build/buildParts';
import { buildPdfDetailed, buildUnwritten } from '../../../core/build/buildPdf';
import { combineFiles } from '../../../core/build/combineFiles';
import { measurePages } from '../../../core/build/measurePages';
import type { BinaryId } from '../../../core/document/binaries';
import { speakAs } from '../../../core/i18n';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { setLinearizer } from '../../../core/pdf/linearizePdf';
import { openPdf } from '../../../core/pdf/openPdf';
import { setPacker } from '../../../core/pdf/streams/deflate';
import type { OcrWord } from '../../../core/text/ocrWord';
import { codec, numberPages, pictures, plugFonts, takeReply } from '../workers/askPage';
import { buffersIn } from '../workers/buffersIn';
import { takePiece } from '../workers/filePieces';
import type { BuildOrder, FromBuilder, ToBuilder } from './buildMessages';
import { packBeside } from './packBeside';
import { withWords } from './sentWords';

/**
 * These three are filled by messages that come before the order, which reads them as they stand
 * when it starts.
 */
const files = new Map<string, Uint8Array>();
const binaries = new Map<BinaryId, Uint8Array>();
const words = new Map<string, readonly OcrWord[]>();

plugFonts();
const packer = packBeside();
setPacker(packer.pack);
setLinearizer(qpdfUrl);

const answer = (message: FromBuilder<unknown>, transfer: Transferable[] = []) => postMessage(message, { transfer });
const onStep = (text: string) => answer({ type: 'step', text });

/** Nobody sees more. */
const PROGRESS_MS = 100;
let toldAt = 0;

function onProgress(done: number, total: number, what?: ProgressKind) {
  // A report with `done` at 0 goes through at once and restarts the clock. Others are dropped if
  // the last one went out less than 100 ms ago: after a report at 500 ms, one at 560 is lost and
  // one at 600 is sent. This holds for the final report too, so the page can't count on seeing
  // `done` reach `total`.
  if (done > 0 && performance.now() - toldAt < PROGRESS_MS) return;
  toldAt = performance.now();
  answer({ type: 'progress', done, total, what });
}

const onImage = (done: number, total: number) => onProgress(done, total, 'images');

/**
 * `onProgress` is here the callback that the build passes in; it hides the worker's own function
 * of that name.
 */
const drawThumbnails: BuildOptions['drawThumbnails'] = async (pdf, onProgress) =>
  (await import('./drawThumbnails')).drawThumbnails(pdf, onProgress);

/** The page may be slower than this worker, whose memory must not fill up with parts. */
const MOST_WAITING = 4;
/**
 * Parts that were posted and not yet answered with `taken`.
 */
let waiting = 0;
let onTaken = () => {};

async function makeParts({ parts, options }: Extract<BuildOrder, { type: 'parts' }>) {
  for await (const part of buildParts(files, parts, { ...options, binaries, onStep, pictures })) {
    // With 4 parts out, the fifth is held here and no further one is asked of `buildParts`. The
    // `taken` message lowers the count and calls `onTaken`, which lets the loop look again.
    while (waiting === MOST_WAITING) await new Promise<void>(resolve => (onTaken = resolve));
    waiting++;
    // The part's buffer moves to the page, which frees it here; nothing may read the part
    // afterwards.
    answer({ type: 'part', part }, [part.bytes.buffer as ArrayBuffer]);
  }
}

async function makeOfBatch({ order, password, read }: Extract<BuildOrder, { type: 'file' }>) {
  const tools = { onStep, onProgress, pictures, codec, numberPages };
  const { openAndBuild, buildReadPages } = await import('../../../core/batch/building/openAndBuild');
  // Without `read`, the first file's own bytes are opened here, and an empty array takes its place
  // if none came. With `read`, all files are passed on, since the pages may name several.
  if (!read) return openAndBuild(files.values().next().value ?? new Uint8Array(), password, order, tools);
  return buildReadPages({ ...read, files, options: { ...read.options, binaries } }, order, tools);
}

async function make(order: Extract<BuildOrder, { type: 'build' | 'combine' | 'commentSummary' | 'file' }>) {
  if (order.type === 'file') return makeOfBatch(order);
  if (order.type === 'build') {
    // Spread last, so that these win over anything of the same name in the order. Functions can't
    // be posted, which is why the worker has to add them.
    const own = { binaries, onStep, onProgress, pictures, codec, drawThumbnails };
    return buildPdfDetailed(files, order.pages, { ...order.options, ...own });
  }
  if (order.type === 'commentSummary') {
    const { commentSummaryPdf } = await import('../../../core/comments/summary/sheets/commentSummaryPdf');
    // Undefined when the order came without a file.
    const [flattened] = files.values();
    return { bytes: await commentSummaryPdf(flattened, order.pages, { ...order.options, onProgress }) };
  }
  // Files to combine are stored under their rank as text: the second one is found under "1". One
  // that is missing becomes an empty array, which keeps the others at their ranks.
  const given = order.files.map((file, rank) => ({ ...file, bytes: files.get(`${rank}`) ?? new Uint8Array() }));
  return combineFiles(given, { ...order.options, onStep });
}

/** The next order may come here, too. */
function forget() {
  for (const held of [files, binaries, words]) held.clear();
  packer.restart();
}

addEventListener('message', async ({ data }: MessageEvent<ToBuilder>) => {
  try {
    if (data.type === 'piece') return takePiece(files, data);
    // Binaries come in pieces as files do, but go into a map of their own, so that their ids can't
    // clash with file names.
    if (data.type === 'binary') return takePiece(binaries, data.piece);
    if (data.type === 'words') return void words.set(data.pageId, data.words);
    // Messages are still handled while an order awaits something. That is how replies and `taken`
    // reach a build that is under way.
    if (data.type === 'reply') return takeReply(data);
    if (data.type === 'taken') {
      waiting--;
      // If `makeParts` isn't waiting, this calls a resolver that is already used up, or the empty
      // first function, and does nothing.
      return onTaken();
    }
    // Whatever gets this far is an order, as the other messages have returned above. The language
    // is set before any work, so that texts made on the way are in it.
    speakAs(data.dictionary, data.locale);
    if (data.type === 'parts') {
      await makeParts(withWords(data, words));
      return answer({ type: 'built', result: undefined });
    }
    if (data.type === 'ask') {
      const { pages, options, about, question } = withWords(data, words);
      const { answerBuilt } = await import('./answerBuilt');
      // The pages are made, and then looked at.
      const half = (before: number) => (done: number, total: number) => onProgress(before * total + done, 2 * total);
      // With a total of 10, `half(0)` tells 3 done as 3 of 20, and `half(1)` tells it as 13 of 20.
      // The bar thus runs through once for both stages.
      const doc = await buildUnwritten(files, pages, { ...options, binaries, onStep, onProgress: half(0), pictures });
      const result = await answerBuilt(doc, about, question, half(1));
      return answer({ type: 'built', result }, [...buffersIn(result)]);
    }
    if (data.type === 'measure') {
      const [file = new Uint8Array()] = files.values();
      const result = await measurePages(await openPdf(file, data.password), data.isProtected);
      return answer({ type: 'built', result });
    }
    if (data.type === 'count') {
      const [file = new Uint8Array()] = files.values();
      // A file that can't be opened, for want of a password or otherwise, counts as 0 pages and
      // doesn't fail the order. The second callback covers only the opening: an error while
      // counting still ends in `failed`.
      const result = await openPdf(file, data.password).then(
        doc => doc.getPageCount(),
        () => 0,
      );
      forget();
      return answer({ type: 'built', result });
    }
    if (data.type === 'largestPicture') {
      const { largestPicture } = await import('../../../core/pictures/largestPicture');
      const [file = new Uint8Array()] = files.values();
      // Here, too, a file that can't be opened gives an answer, `undefined`, while an error in the
      // search itself fails the order.
      const result = await openPdf(file).then(largestPicture, () => undefined);
      forget();
      return answer({ type: 'built', result });
    }
    if (data.type === 'traces') {
      const { findTraces } = await import('../../../core/redaction/traces/findTraces');
      const [file = new Uint8Array()] = files.values();
      const result = findTraces(await openPdf(file, data.password), data.removed, data.fileName);
      return answer({ type: 'built', result });
    }
    if (data.type === 'versions') {
      const { answerVersions } = await import('../versions/answerVersions');
      const result = await answerVersions(files, data.question);
      return answer({ type: 'built', result }, [...buffersIn(result)]);
    }
    if (data.type === 'downsample') {
      const { downsampleFile } = await import('../../../core/build/finished/downsampleFile');
      const [file = new Uint8Array()] = files.values();
      const result = await downsampleFile(file, data.options, codec, data.password, onImage);
      return answer({ type: 'built', result }, [...buffersIn(result)]);
    }
    // Left are the four types that `make` accepts: `build`, `combine`, `commentSummary` and
    // `file`.
    const result = await make(withWords(data, words));
    forget();
    answer({ type: 'built', result }, [...buffersIn(result)]);
  } catch (error) {
    // What came for a failed order must not be mixed into the next one. This also runs when taking
    // a piece or a reply throws.
    forget();
    // Posting an error loses its class, so the page couldn't tell a password error by
    // `instanceof`. Name and source id travel beside it, but only if the source is known.
    const locked =
      error instanceof PasswordError && error.sourceId !== undefined
        ? { name: error.name, sourceId: error.sourceId }
        : undefined;
    answer({ type: 'failed', error: error instanceof Error ? error : new Error(String(error)), locked });
  }
});

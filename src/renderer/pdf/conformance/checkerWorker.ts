// Checks one file, by as many standards as the user asks for.
import { speakAs } from '../../../core/i18n';
import { openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import { type Inspection, inspect } from '../../../core/standards/inspection/inspection';
import { checkConformanceLevel } from '../../../core/standards/reports/checkConformanceLevel';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { fetchCMap } from '../../text/fetchCMap';
import { type FilePiece, takePiece } from '../workers/filePieces';
import type { FileChecker } from './openToCheck';

setCMapSource(fetchCMap);

const files = new Map<string, Uint8Array>();
/**
 * Filled by `open` and read by each `check`, so a further standard needs no second reading of the
 * file.
 */
let seen: Inspection | undefined;

/** Nobody can read more, and a long document would wait for its messages. */
const TOLD_EVERY_MS = 100;
let toldAt = 0;

function onPage(done: number, total: number) {
  // A page that comes too soon is dropped, not kept for later: after a message at 250 ms, one at
  // 340 stays untold and one at 350 is told. So the last page may go untold too.
  if (performance.now() - toldAt < TOLD_EVERY_MS) return;
  toldAt = performance.now();
  postMessage({ type: 'page', done, total });
}

const answer = createAnswerer<FileChecker>(
  {
    async open(passwords, dictionary, locale) {
      speakAs(dictionary, locale);
      // Only the first file in the map counts, and its pieces must have come before this question.
      // Without one, an empty array goes to openPdf.
      const [file = new Uint8Array()] = files.values();
      const doc = await openWithOne(file, passwords);
      seen = inspect(doc, { file, isEncrypted: openedEncryption(doc) !== null, onPage });
    },
    async check(target) {
      if (!seen) throw new Error('no file was opened');
      return checkConformanceLevel(seen, target);
    },
  },
  reply => postMessage(reply),
);

/** The last one fails in the words of a user. */
async function openWithOne(file: Uint8Array, [password, ...others]: readonly string[]): Promise<PDFDocument> {
  // With the passwords a and b, a failure of a is swallowed and b is tried, whose error reaches
  // the caller. An empty list ends here as well, with an undefined password.
  if (others.length === 0) return openPdf(file, password);
  return openPdf(file, password).catch(() => openWithOne(file, others));
}

addEventListener('message', ({ data }: MessageEvent<FilePiece | Question<FileChecker>>) => {
  if (data.type === 'piece') takePiece(files, data);
  else void answer(data);
});

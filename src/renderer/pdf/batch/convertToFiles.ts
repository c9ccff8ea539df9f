import { type FileOptions, scanPrepActive } from '../../../core/batch/options';
import { type Conversion, stemOf } from '../../../core/document/outputs';
import { lastXref, openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { createPauses } from '../drawing/inTurn';
import { buildFinal } from '../exporting/buildFinal';
import { needsBuild } from '../exporting/needsBuild';
import { encryptionOf } from '../opening/readSource';
import type { FileInWork, FileWatch } from './fileInWork';
import { CONVERT, formatHasText, keepsFields, takesPictures } from './formats';
import { inDrawingRoom } from './inDrawingRoom';
import type { BatchResult } from './processPdf';
import { progressWatch } from './progressWatch';
import { readFilePages } from './readFilePages';

export interface FinalPdf {
  bytes: Uint8Array;
  pageCount: number;
  notes: string[];
  /** See `BatchResult`. */
  missing: string[];
}

type Reading = Pick<FileOptions, 'output' | 'ocr' | 'ocrAll' | 'scanPrep'>;

/**
 * What a file shows, as content: the PDF from which other formats are made. Its scans are prepared and read as chosen. A
 * file without anything to build comes back as it is.
 */
export async function finalPdf(file: FileInWork, options: Reading, watch: FileWatch): Promise<FinalPdf> {
  const { ocrAll, scanPrep, output } = options;
  const ocr = formatHasText(output) && options.ocr;
  const isRead = (ocr && !ocrAll) || scanPrepActive(scanPrep);
  const final = (isRead ? undefined : await asItIs(file)) ?? (await build(file, options, watch));
  const { bytes, pageCount } = final;
  const notes = [...final.notes];
  const missing = [...final.missing];
  if (file.security || (await encryptionOf(file.bytes))) {
    // Whoever gets the result needs no password.
    const opened = t('résultat non protégé, contrairement au fichier d’origine');
    notes.push(opened);
    missing.push(opened);
  }
  if (!ocr || !(ocrAll || final.isDrawn)) return { bytes, pageCount, notes, missing };
  const { forcedOcrPdf } = await import('../exporting/forcedOcrPdf');
  const reading = progressWatch(watch, (x, length) => t('OCR : page {x}/{length}…', { x, length }));
  const read = await forcedOcrPdf(bytes, stemOf(file.name), ocr, reading);
  return { bytes: read.bytes, pageCount, notes: [...notes, t('texte de toutes les pages reconnu')], missing };
}

/** The file as it came; nothing for one that has to be built, or that others may read in another way than we do. */
async function asItIs({ bytes, password }: FileInWork) {
  const doc = await openPdf(bytes, password, createPauses()).catch(() => undefined);
  if (!doc || !lastXref(doc) || openedEncryption(doc) || (await needsBuild(doc))) return undefined;
  return { bytes, pageCount: doc.getPageCount(), notes: [], missing: [], isDrawn: false };
}

async function build(file: FileInWork, { output, ocr, ocrAll, scanPrep }: Reading, watch: FileWatch) {
  // Scans are turned the right way up by their text.
  const language = (formatHasText(output) && !ocrAll) || scanPrep?.orient ? ocr : null;
  const read = await readFilePages(file, { toPdf: false, scanPrep, language }, watch);
  try {
    const choice = { title: stemOf(file.name), keepFields: keepsFields(output), signal: watch.signal };
    return {
      ...(await buildFinal(read, choice)),
      pageCount: read.pages.length,
      notes: read.notes,
      missing: read.missing,
    };
  } finally {
    read.end();
  }
}

/**
 * A PDF of `finalPdf` in another format, with the settings that the user has last chosen for it. The bytes are used up.
 */
export async function convertToFiles(
  platform: Pick<Platform, 'office'>,
  bytes: Uint8Array,
  output: Conversion,
  { title, ocr, ocrAll }: { title: string } & Pick<FileOptions, 'ocr' | 'ocrAll'>,
  { signal, onStep }: FileWatch,
): Promise<Pick<BatchResult, 'files' | 'notes' | 'missing'>> {
  signal.throwIfAborted();
  const [notes, missing]: [string[], string[]] = [[], []];
  const recognised = ocr ? (ocrAll ? 'all' : 'pictures') : 'none';
  const convert = () => CONVERT[output]({ platform, bytes, title, recognised, signal, onStep, notes, missing });
  const made = await (takesPictures(output) ? inDrawingRoom(signal, convert) : convert());
  return { files: Array.isArray(made) ? made : [made], notes: [...notes, ...missing], missing };
}

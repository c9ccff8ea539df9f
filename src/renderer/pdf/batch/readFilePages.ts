import { heedRights } from '../../../core/batch/heedRights';
import { type BatchRedaction, type ScanPreparation, scanPrepActive } from '../../../core/batch/options';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { followReplaced } from '../../../core/document/replacedBy';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { damagedNotice } from '../building/joinable';
import { openSource } from '../opening/openSource';
import type { DocumentFile, DocumentSource } from '../opening/source';
import type { FileInWork, FileWatch } from './fileInWork';

/** What only the rendering engine can do for a file. */
export interface PageWishes {
  /** A PDF comes out in the end, and no other format: the author of the file may forbid either. */
  toPdf: boolean;
  scanPrep?: ScanPreparation | null | undefined;
  /** Pages without text get one. Scans are turned the right way up only with it. */
  language?: OcrLanguage | null | undefined;
  redact?: BatchRedaction | null | undefined;
}

/** The records of its pages, ready to be built once. */
export interface ReadFile {
  /** The file comes first. */
  sources: readonly DocumentSource[];
  pages: Pages;
  /** Without the file's protection, which `withProtection` adds. */
  extras: DocumentExtras;
  /** For the user. */
  notes: string[];
  /** Those of the notes that tell what could not be done. */
  missing: string[];
  /** What was asked for was to be redacted in this file. */
  isRedacted: boolean;
  /** Closes the sources. */
  end(): void;
}

/** Prepares scanned pages, recognises their text and marks what is to be redacted, in this order. */
export async function readFilePages(
  { name, bytes, password }: FileInWork,
  { toPdf, scanPrep, language, redact }: PageWishes,
  watch: FileWatch,
): Promise<ReadFile> {
  const sources: DocumentSource[] = [];
  const sourceOf = (id: string) => sources.find(source => source.id === id);
  const end = () => {
    for (const source of sources) void source.destroy();
  };
  async function open(file: DocumentFile, isPicture = false) {
    const opened = await openSource(file, undefined, isPicture);
    sources.push(opened.source);
    watch.signal.throwIfAborted();
    return opened;
  }
  async function openPicture(pdf: Uint8Array) {
    const { source, pages } = await open({ name, bytes: pdf }, true);
    return { source, page: pages[0] as PageRef };
  }

  try {
    watch.signal.throwIfAborted();
    const { source, pages: opened, extras } = await open({ name, bytes, password });
    // Other formats get what the engine draws of it.
    if (source.damaged && toPdf) throw new Error(damagedNotice(source));
    heedRights(source.rights, toPdf);

    let pages: Pages = opened;
    const [notes, missing]: [string[], string[]] = [[], []];
    let isRedacted = false;
    const take = (step: { pages: Pages; notes: readonly string[]; missing?: readonly string[] }) => {
      pages = step.pages;
      notes.push(...step.notes);
      missing.push(...(step.missing ?? []));
    };
    if (!source.damaged && (language || scanPrepActive(scanPrep))) {
      const { prepareScans } = await import('./prepareScans');
      take(await prepareScans({ pages, source, openPicture }, { scanPrep, language }, watch));
    }
    if (redact) {
      const { markToRedact } = await import('./markToRedact');
      const marked = await markToRedact(pages, { source, sourceOf }, redact, watch);
      take(marked);
      isRedacted = !marked.isPassed;
    }
    return { sources, pages, extras: followReplaced(extras, opened, pages), notes, missing, isRedacted, end };
  } catch (error) {
    end();
    throw error;
  }
}

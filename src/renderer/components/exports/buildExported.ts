import { withUnsureFigures } from '../../../core/ocr/pageReading';
import type { TraceKind } from '../../../core/redaction/traces/trace';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { buildFinal, FINAL } from '../../pdf/exporting/buildFinal';
import { drawUnreadPages } from '../../pdf/exporting/drawUnreadPages';
import type { ExportWatch } from '../../pdf/exporting/inExportWorker';
import type { DocumentFile } from '../../pdf/opening/source';
import { baseName, documentState } from '../../state/document/document';
import type { ReadingChoice } from '../../state/exports/reading';
import { setStatus } from '../../state/frame/status';
import { ocrLanguage } from '../../state/ocr/ocr';
import { prepareScanned } from '../../state/ocr/prepareScanned';
import { tracesIn } from '../../state/redaction/lookForTraces';
import { allRemoved, isSought } from '../../state/redaction/redactionTraces';
import type { ActionWindow } from '../../window/appWindow';
import { openedFile } from './openedFile';

export interface ExportChoice extends Partial<ReadingChoice> {
  /** From 1, in the order in which they are exported. All without them. */
  pages?: readonly number[] | undefined;
  /** The form's fields stay fields. */
  keepFields?: boolean;
  /** Only what is seen of the pages leaves. */
  isPicture?: boolean;
}

const SEEN: readonly TraceKind[] = ['fileName', 'page'];
const EXPORTED: readonly TraceKind[] = [...SEEN, 'link'];

/** What a writer gets. */
export type Exported = NonNullable<Awaited<ReturnType<typeof buildExported>>>;

/** The finished PDF of what is exported. Null when that is nothing, which the status line explains. */
export async function buildExported(
  app: ActionWindow,
  { pages: numbers, scanned = 'image', language, stopPages, forceOcr, keepFields, isPicture }: ExportChoice,
) {
  const { pages: all, extras, sources } = app.get(documentState);
  const chosen = numbers?.flatMap(number => all[number - 1] ?? []) ?? all;
  const prepared = await prepareScanned(app, chosen, forceOcr ? 'image' : scanned, language, stopPages);
  if (typeof prepared === 'string') {
    setStatus(app, prepared);
    return null;
  }
  const { unread, recognised } = prepared;
  const pages = withUnsureFigures(adoptForeignRedactions(prepared.pages));
  const title = app.get(baseName);
  const built =
    (await openedFile(app, pages)) ??
    (await app.doc.build(pages, {
      ...FINAL,
      isWhole: pages.length === all.length && pages.every(({ id }, index) => id === all[index]?.id),
      flatten: { ...FINAL.flatten, fields: !keepFields },
      title,
      ...watching(app, t('Préparation des pages')),
    }));
  const drawn = await drawUnreadPages(built.bytes, pages, sources, watching(app, t('Préparation des pages')));
  const reading = { forceOcr, language, scanned };
  const bytes = await readable(app, { bytes: drawn ?? built.bytes, isDrawn: !!drawn }, title, reading);
  const removed = allRemoved(app, built.removedTexts);
  const places = new Map(all.map(({ id }, index) => [id, index + 1]));
  return {
    ...built,
    bytes,
    /** For its properties. */
    title: removed.length ? await silenced(title, removed) : title,
    /** What still tells redacted words, as far as a file of another format has it. Its writer uses the bytes up. */
    traces: isSought(app, built.removedTexts)
      ? tracesIn(app, { name: `${title}.pdf`, bytes: bytes.slice(), removedTexts: built.removedTexts }).then(
          report =>
            report && {
              ...report,
              traces: report.traces.filter(({ kind }) => (isPicture ? SEEN : EXPORTED).includes(kind)),
            },
        )
      : undefined,
    /** Of its pages in the document. */
    numbers: pages.map(({ id }) => places.get(id) ?? 0),
    /** Pages whose text could not be recognised. */
    unread,
    /** Pages whose text is what was read on their pictures. */
    recognised: forceOcr ? pages.length : recognised,
    /** The zones that the user has drawn on each page. */
    zones: pages.map(({ id }) => extras.recognitionZones?.[id] ?? []),
  };
}

const silenced = async (name: string, removed: readonly string[]) =>
  (await import('../../../core/redaction/traces/nameWithout')).nameWithout(name, removed);

/** Builds a file that is not open, for what several files become together. */
export async function buildOther(app: ActionWindow, file: DocumentFile, reading: Partial<ReadingChoice>) {
  const { readFilePages } = await import('../../pdf/batch/readFilePages');
  const { name } = file;
  const title = withoutPdf(name);
  const { forceOcr, scanned, language = app.get(ocrLanguage).language } = reading;
  const step = app.track(t('Lecture de {name}', { name }));
  const wishes = { toPdf: false, language: !forceOcr && scanned === 'ocr' ? language : null };
  const read = await readFilePages(file, wishes, { signal: app.signal, onStep: () => step(0, 1) });
  try {
    const watch = watching(app, t('Lecture de {name}', { name }));
    const built = await buildFinal(read, { title, ...watch });
    return { name, bytes: await readable(app, built, title, reading) };
  } finally {
    read.end();
  }
}

/** With the text of pages that only the rendering engine can read, or of all, where that is asked for. */
async function readable(
  app: ActionWindow,
  { bytes, isDrawn }: Awaited<ReturnType<typeof buildFinal>>,
  title: string,
  { forceOcr, scanned, language = app.get(ocrLanguage).language }: Partial<ReadingChoice>,
) {
  if (!forceOcr && !(isDrawn && scanned === 'ocr')) return bytes;
  const { forcedOcrPdf } = await import('../../pdf/exporting/forcedOcrPdf');
  const watch = watching(app, t('Reconnaissance du texte'));
  return (await forcedOcrPdf(bytes, title, language, watch)).bytes;
}

/** For a writer: its steps are told under this name, and it ends when the user cancels. */
export const watching = (app: ActionWindow, label: string) =>
  ({ signal: app.signal, onProgress: app.track(label) }) satisfies ExportWatch;

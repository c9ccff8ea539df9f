import type { BuildOptions } from '../../../core/build/build';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import type { BuildChoices } from '../../pdf/building/buildDocument';
import { type ExportWatch, inExportWorker } from '../../pdf/exporting/inExportWorker';
import type { DocumentFile, DocumentSource } from '../../pdf/opening/source';
import { unreadPages } from '../../pdf/printing/unreadPages';
import { baseName, documentState } from '../../state/document/document';
import type { ReadingChoice } from '../../state/exports/reading';
import { setStatus } from '../../state/frame/status';
import { ocrLanguage } from '../../state/ocr/ocr';
import { prepareScanned } from '../../state/ocr/prepareScanned';
import type { ActionWindow } from '../../window/appWindow';

export interface ExportChoice extends Partial<ReadingChoice> {
  /** From 1, in the order in which they are exported. All without them. */
  pages?: readonly number[] | undefined;
  /** The form's fields stay fields. */
  keepFields?: boolean;
}

/** What a writer gets. */
export type Exported = NonNullable<Awaited<ReturnType<typeof buildExported>>>;

/** Hidden layers don't leave the document, and answers are text like any other. */
const FINAL = {
  plain: true,
  isPrint: true,
  flatten: { comments: [], fields: true, layers: true },
  keepLayerState: true,
} satisfies BuildChoices & BuildOptions;

/** The finished PDF of what is exported. Null when that is nothing, which the status line explains. */
export async function buildExported(
  app: ActionWindow,
  { pages: numbers, scanned = 'image', language, stopPages, forceOcr, keepFields }: ExportChoice,
) {
  const { pages: all, extras, sources } = app.get(documentState);
  const chosen = numbers?.flatMap(number => all[number - 1] ?? []) ?? all;
  const prepared = await prepareScanned(app, chosen, forceOcr ? 'image' : scanned, language, stopPages);
  if (typeof prepared === 'string') {
    setStatus(app, prepared);
    return null;
  }
  const { unread } = prepared;
  const pages = adoptForeignRedactions(prepared.pages);
  const title = app.get(baseName);
  const built = await app.doc.build(pages, {
    ...FINAL,
    isWhole: pages.length === all.length && pages.every(({ id }, index) => id === all[index]?.id),
    flatten: { ...FINAL.flatten, fields: !keepFields },
    title,
    ...watching(app, t('Préparation des pages')),
  });
  const reading = { forceOcr, language, scanned };
  const bytes = await readable(app, built.bytes, { title, pages, sources, reading });
  return {
    ...built,
    bytes,
    /** Their text could not be recognised. */
    unread,
    /** Those that the user has drawn on each page. */
    zones: pages.map(({ id }) => extras.recognitionZones?.[id] ?? []),
  };
}

/** The same of a file that is not open, for what several files become together. */
export async function buildOther(app: ActionWindow, file: DocumentFile, reading: Partial<ReadingChoice>) {
  const [{ openSource }, { buildDocument }] = await Promise.all([
    import('../../pdf/opening/openSource'),
    import('../../pdf/building/buildDocument'),
  ]);
  const { name } = file;
  const title = withoutPdf(name);
  const { source, pages: opened, extras } = await openSource(file);
  try {
    const pages = await withMarks(source, opened);
    const choices = { ...FINAL, title, ...watching(app, t('Lecture de {name}', { name })) };
    const { bytes } = await buildDocument([source], pages, extras, choices);
    return { name, bytes: await readable(app, bytes, { title, pages, sources: [source], reading }) };
  } finally {
    void source.destroy();
  }
}

/** With zones where another program has marked something for redaction. */
async function withMarks({ damaged, editable }: DocumentSource, pages: Pages) {
  if (damaged) return pages;
  const { readForeignRedactions } = await import('../../../core/redaction/readForeignRedactions');
  const doc = await editable;
  const marksOf = ({ pageIndex }: PageRef) => readForeignRedactions(doc.getPage(pageIndex));
  return adoptForeignRedactions(pages.map(page => ({ ...page, foreignRedactions: marksOf(page) })));
}

interface Built {
  title: string;
  pages: Pages;
  sources: readonly DocumentSource[];
  reading: Partial<ReadingChoice>;
}

/** With the pictures of pages that only the rendering engine can read: a build leaves them blank. */
async function readable(app: ActionWindow, bytes: Uint8Array, { title, pages, sources, reading }: Built) {
  const { forceOcr, scanned, language = app.get(ocrLanguage).language } = reading;
  const unread = await unreadPages(pages, sources);
  const drawn = unread
    ? await inExportWorker('withUnreadPictures', bytes, watching(app, t('Préparation des pages')), unread)
    : { bytes };
  if (!forceOcr && !(unread && scanned === 'ocr')) return drawn.bytes;
  const { forcedOcrPdf } = await import('../../pdf/exporting/forcedOcrPdf');
  const watch = watching(app, t('Reconnaissance du texte'));
  return (await forcedOcrPdf(drawn.bytes, title, language, watch)).bytes;
}

/** For a writer: its steps are told under this name, and it ends when the user cancels. */
export const watching = (app: ActionWindow, label: string) =>
  ({ signal: app.signal, onProgress: app.track(label) }) satisfies ExportWatch;

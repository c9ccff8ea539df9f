import type { FlattenChoice } from '../../../core/flattening/flattenChoice';
import { t } from '../../i18n';
import type { ExportWatch } from '../../pdf/exporting/inExportWorker';
import { baseName, documentState } from '../../state/document/document';
import type { ReadingChoice } from '../../state/exports/reading';
import { setStatus } from '../../state/frame/status';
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
const FINAL: FlattenChoice = { comments: [], fields: true, layers: true };

/** The finished PDF of what is exported. Null when that is nothing, which the status line explains. */
export async function buildExported(
  app: ActionWindow,
  { pages: numbers, scanned = 'image', language, stopPages, forceOcr, keepFields }: ExportChoice,
) {
  const { pages: all, extras } = app.get(documentState);
  const chosen = numbers?.flatMap(number => all[number - 1] ?? []) ?? all;
  const prepared = await prepareScanned(app, chosen, forceOcr ? 'image' : scanned, language, stopPages);
  if (typeof prepared === 'string') {
    setStatus(app, prepared);
    return null;
  }
  const { pages, unread } = prepared;
  const built = await app.doc.build(pages, {
    isWhole: pages.length === all.length && pages.every(({ id }, index) => id === all[index]?.id),
    plain: true,
    isPrint: true,
    flatten: { ...FINAL, fields: !keepFields },
    keepLayerState: true,
    title: app.get(baseName),
    ...watching(app, t('Préparation des pages')),
  });
  return {
    ...built,
    /** Their text could not be recognised. */
    unread,
    /** Those that the user has drawn on each page. */
    zones: pages.map(({ id }) => extras.recognitionZones?.[id] ?? []),
  };
}

/** For a writer: its steps are told under this name, and it ends when the user cancels. */
export const watching = (app: ActionWindow, label: string) =>
  ({ signal: app.signal, onProgress: app.track(label) }) satisfies ExportWatch;

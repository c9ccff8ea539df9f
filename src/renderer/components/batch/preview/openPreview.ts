import type { PlatformFile } from '../../../../bridge/documents';
import { kindOfType } from '../../../../core/creation/fileKinds';
import { fileType } from '../../../../core/creation/fileType';
import { stemOf } from '../../../../core/document/outputs';
import type { PageSize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { imageFilesToPdf } from '../../../pdf/creation/images';
import { xpsToPdf } from '../../../pdf/creation/xps';
import { type EngineDocument, enginePage, sizeOfPage, startPdf } from '../../../pdf/opening/engine';
import { objectsOf } from '../../../pdf/opening/objectsOf';
import { hasOwnText, pageIsScan, pageTextInfo } from '../../../pdf/reading/pageText';

/** A file in the rendering engine, as a PDF. */
export interface PreviewedFile {
  pdf: EngineDocument;
  /** Nobody asks whether a picture is scanned. */
  isPicture: boolean;
  /** Whether a page is the picture of a sheet, whatever text lies on it. */
  isScan(pageIndex: number): Promise<boolean>;
  end(): void;
}

export interface PreviewedPage {
  pageIndex: number;
  size: PageSize;
  isScanned: boolean | undefined;
  /** Some of its text is in a font that doesn't tell its letters. */
  hasUnreadable: boolean;
}

/** Of an image: nobody sees more here. */
const MOST_PIXELS = 4_000_000;

/** `signal` ends what is still being opened. */
export async function openPreview(file: PlatformFile, signal: AbortSignal): Promise<PreviewedFile> {
  const isPicture = kindOfType(fileType(file)) === 'image';
  const bytes = await asPdf(file, signal);
  const { pdf, destroy } = await startPdf(bytes, undefined, { signal, maxImagePixels: MOST_PIXELS });
  const isScan = (pageIndex: number) => pageIsScan({ editable: objectsOf(pdf) }, pageIndex).catch(() => false);
  return { pdf, isPicture, isScan, end: () => void destroy() };
}

async function asPdf(file: PlatformFile, signal: AbortSignal): Promise<Uint8Array> {
  const kind = kindOfType(fileType(file));
  if (kind === 'xps') return (await xpsToPdf(file.bytes, stemOf(file.name), signal)).bytes;
  if (kind !== 'image') return file.bytes;
  return imageFilesToPdf([file], 'image', signal).catch(cause => {
    throw new Error(t('Image illisible.'), { cause });
  });
}

/** A page of the file; the last one for a number that is too high. */
export async function previewPage({ pdf, isPicture, isScan }: PreviewedFile, number: number): Promise<PreviewedPage> {
  const pageIndex = Math.min(number, pdf.numPages) - 1;
  const size = sizeOfPage(await enginePage(pdf, pageIndex));
  if (!size) throw new Error(t('Cette page n’a pas pu être affichée.'));
  const text = await pageTextInfo(pdf, pageIndex);
  const isScanned = isPicture ? undefined : !(await hasOwnText(text, () => isScan(pageIndex)));
  return { pageIndex, size, isScanned, hasUnreadable: text.unreadable.length > 0 };
}

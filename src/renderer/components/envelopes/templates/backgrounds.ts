/*
 * Turns a chosen file or the page in view into the background of a template. Both ways end in
 * notTooHeavy and give base 64 text with its kind: PNG and JPEG files stay pictures, the rest
 * becomes a PDF of a single page.
 */
import type { PlatformFile } from '../../../../bridge/documents';
import { pageAsFile } from '../../../../core/decorations/pageAsFile';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { readImageFile, toBase64 } from '../../../pdf/pictures/imageFiles';
import { documentState } from '../../../state/document/document';
import { viewPosition } from '../../../state/viewer/viewer';
import type { ActionWindow } from '../../../window/appWindow';
import { convertFiles } from '../../files/incoming/convertFiles';
import { takesSaved } from '../../files/incoming/takesSaved';

export type Background = NonNullable<EnvelopeTemplate['background']>;

const FILES = {
  name: t('PDF, images, documents'),
  extensions: 'pdf png jpg jpeg doc docx odt rtf xls xlsx ppt pptx tif tiff bmp gif'.split(' '),
};
/** In base 64, 1.5 MB: each template is read whenever the panel opens. */
const MOST_LETTERS = 2_000_000;

/** Nothing when the user chooses no file. Fails with a sentence for him. */
export async function pickBackground(app: ActionWindow): Promise<Background | undefined> {
  const [file] = await app.platform.pickFiles(t('Fond de l’enveloppe'), [FILES], false);
  // When takesSaved says no, the result is undefined too, just as without a file.
  return file && (await takesSaved(app, [file])) ? notTooHeavy(await fromFile(app, file)) : undefined;
}

async function fromFile(app: ActionWindow, file: PlatformFile): Promise<Background> {
  if (/^(?:png|jpe?g)$/.test(extensionOf(file.name))) {
    const { format, base64 } = await readImageFile(file);
    return { kind: format, data: base64 };
  }
  // If the conversion gives no bytes, the file's own are tried, and firstPage fails with its
  // sentence when they can't be read as a PDF.
  const [pdf] = await convertFiles(app, [file]);
  return firstPage(pdf?.bytes ?? file.bytes);
}

/** The page that is shown, as the document would be saved now. */
export async function pageShown(app: ActionWindow): Promise<Background | undefined> {
  const page = app.get(documentState).pages[app.get(viewPosition).current];
  // Covers a document without pages, where no index finds one.
  if (!page) return undefined;
  // What is marked for redaction must not leave the document in a background either.
  const choices = { plain: true, isPrint: true, signal: app.signal };
  // The list holds this page alone, which is why firstPage can take page 0 of the result.
  const { bytes } = await app.doc.build(adoptForeignRedactions([page]), choices);
  return notTooHeavy(await firstPage(bytes));
}

/**
 * Whatever goes wrong in pageAsFile gets the same sentence; the first error stays reachable as the
 * cause.
 */
async function firstPage(pdf: Uint8Array): Promise<Background> {
  const { bytes } = await pageAsFile(pdf, 0).catch(cause => {
    throw new Error(t('Ce fichier n’est pas un PDF lisible (ou il est protégé par un mot de passe).'), { cause });
  });
  return { kind: 'pdf', data: toBase64(bytes) };
}

/**
 * Counts letters, not bytes. Base 64 writes 3 bytes as 4 letters, so 2,000,000 letters carry
 * 1,500,000 bytes; exactly that many still pass.
 */
function notTooHeavy(background: Background) {
  if (background.data.length <= MOST_LETTERS) return background;
  throw new Error(t('Fond trop lourd (1,5 Mo au plus) : choisissez une page ou une image plus légère.'));
}

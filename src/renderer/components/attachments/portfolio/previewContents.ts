// What is previewed comes from strangers, and is read only when it is shown.
import type { Attachment } from '../../../../core/document/attachment';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { t } from '../../../i18n';
import { officeToPdfs } from '../../../pdf/creation/convertToPdf';
import { tooLarge } from '../../../pdf/pictures/noPreview';
import { attachmentBytes } from '../../../state/attachments/attachments';
import type { AppWindow } from '../../../window/appWindow';

/** Pictures that the browser reads. */
export const IMAGE_TYPES: ReadonlyMap<string, string> = new Map([
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['gif', 'image/gif'],
  ['bmp', 'image/bmp'],
  ['webp', 'image/webp'],
]);
const TEXT_TYPES = ['txt', 'csv', 'xml', 'json', 'md', 'log'];
const OFFICE_PREVIEW = 'doc docx docm rtf odt xls xlsx xlsm ods ppt pptx pptm odp'.split(' ');

/** Only the name counts: a file is shown as what that says, or not at all. */
export function previewKind({ name }: Pick<Attachment, 'name'>) {
  const type = extensionOf(name);
  if (type === 'pdf') return 'pdf';
  if (IMAGE_TYPES.has(type)) return 'image';
  if (TEXT_TYPES.includes(type)) return 'text';
  return OFFICE_PREVIEW.includes(type) ? 'office' : undefined;
}

export const NO_PREVIEW = t('Aperçu impossible (fichier protégé ou illisible).');

/** All that a file holds, unless that is more than `most` bytes. What its document tells of its size may be wrong. */
export async function previewContents(app: AppWindow, file: Attachment, most: number): Promise<Uint8Array> {
  if ((file.size ?? 0) > most) throw tooLarge();
  const bytes = await attachmentBytes(app, file, most + 1);
  if (!bytes) throw new Error(t('« {name} » est illisible.', { name: file.name }));
  if (bytes.length > most) throw tooLarge();
  return bytes;
}

const MOST_OFFICE_BYTES = 64 * 1024 ** 2;

/** An Office file as a PDF. Fails with a sentence for the user. */
export async function convertPreview(app: AppWindow, file: Attachment, signal: AbortSignal): Promise<Uint8Array> {
  const bytes = await previewContents(app, file, MOST_OFFICE_BYTES);
  const [pdf] = await officeToPdfs(app.platform, [{ name: file.name, bytes }], '', signal);
  if (pdf instanceof Error) throw pdf;
  return pdf as Uint8Array;
}

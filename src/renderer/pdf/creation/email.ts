import type { EmailPart, EmailPdfResult } from '../../../core/build/joinEmail';
import { WEB_DEFAULTS } from '../../../core/creation/webPages';
import type { Platform } from '../../platform/platform';
import { type EmailConversionOptions, loadEmailOptions } from '../../state/files/emailOptions';
import type { MadePdf } from './convertToPdf';
import type { NamedFile } from './images';
import { inCreationWorker } from './inCreationWorker';

/** Makes a PDF of an attached file. One that fails is attached as it is. */
export type ConvertAttachment = (file: NamedFile) => Promise<Uint8Array>;

interface EmailPdfOptions {
  attachments?: EmailConversionOptions['attachments'];
  /** Without it, those that should become pages stay files. */
  convert?: ConvertAttachment | undefined;
}

/** An .eml or .msg file as a PDF. Unless told otherwise, its attachments are files in it. */
export async function emailPdfDetailed(
  web: Pick<Platform['web'], 'toPdf'>,
  bytes: Uint8Array,
  { attachments: mode = 'attach', convert }: EmailPdfOptions = {},
  signal?: AbortSignal,
): Promise<EmailPdfResult> {
  const { headers, html, attachments } = await inCreationWorker(signal, 'readEmail', [bytes]);
  const { bytes: printed } = await web.toPdf({ kind: 'html', html }, WEB_DEFAULTS, signal);
  signal?.throwIfAborted();
  // Pictures that the message shows are on its pages already.
  const wanted = mode === 'pages' ? attachments.filter(({ isShown }) => !isShown) : attachments;
  if (wanted.length === 0 || mode === 'ignore') return { bytes: printed, attached: 0, converted: 0 };

  const files: Uint8Array[] = [];
  const rankOf = (file: Uint8Array) => (files.includes(file) ? files.indexOf(file) : files.push(file) - 1);
  const parts: EmailPart[] = [];
  for (const { name, contentType, bytes } of wanted) {
    const pdf = mode === 'pages' ? await convert?.({ name, bytes }).catch(() => undefined) : undefined;
    signal?.throwIfAborted();
    parts.push({ name, contentType, file: rankOf(bytes), pages: pdf && rankOf(pdf) });
  }
  return inCreationWorker(signal, 'joinEmail', [printed, ...files], headers.subject, parts);
}

/** By the choices that are stored for mails. */
export async function emailWithOptions(
  platform: Pick<Platform, 'web'>,
  bytes: Uint8Array,
  convert?: ConvertAttachment,
  signal?: AbortSignal,
): Promise<MadePdf> {
  const { attachments, format } = loadEmailOptions();
  const made = await emailPdfDetailed(platform.web, bytes, { attachments, convert }, signal);
  const { bytes: pdf, attached } = made;
  // Only PDF/A-3 may hold files of any type.
  return { bytes: pdf, attached, ...(format === 'pdfa' && { archive: attached ? '3b' : '2b' }) };
}

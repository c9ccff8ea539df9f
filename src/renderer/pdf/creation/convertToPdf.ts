import type { PlatformFile } from '../../../bridge/documents';
import { type FileKind, kindOfType } from '../../../core/creation/fileKinds';
import { fileKind, fileType } from '../../../core/creation/fileType';
import { WEB_DEFAULTS, type WebSource } from '../../../core/creation/webPages';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { decodeText, readText } from '../../../core/document/readText';
import type { PdfALevel } from '../../../core/metadata/standard';
import { findWord } from '../../../core/pdf/strings';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { emailPdfDetailed, emailWithOptions } from './email';
import { imageFilesToPdf, type NamedFile } from './images';
import { postscriptPdf } from './postscript';
import { textToPdf } from './text';
import { xpsToPdf } from './xps';

/** What other programs do for a conversion. */
export type Conversions = Pick<Platform, 'office' | 'web' | 'postscriptToPdf'>;

export interface MadePdf {
  bytes: Uint8Array;
  /** How many pictures of the file are missing. */
  lostPictures?: number;
  /** Files that a web page shows, and that don't come along. */
  leftOut?: string[];
  /** The file lacks its end. */
  isCut?: boolean;
  /** How many files of a mail are attached to it. */
  attached?: number;
  /** The user wants it as an archive, which it is not yet. */
  archive?: PdfALevel;
}

type Converter = (platform: Conversions, file: PlatformFile, signal?: AbortSignal) => Promise<Uint8Array | MadePdf>;

const PLAIN_TEXT = ['txt', 'csv', ''];

const CONVERTERS: Record<FileKind, Converter> = {
  pdf: async (_platform, { bytes }) => bytes,
  image: (_platform, file, signal) => imageFilesToPdf([file], 'a4', signal),
  mail: (platform, { bytes }, signal) =>
    emailWithOptions(platform, bytes, attached => convertAttachment(platform, attached, signal), signal),
  web: (platform, file, signal) => platform.web.toPdf(webSource(file), WEB_DEFAULTS, signal),
  xps: (_platform, { name, bytes }, signal) => xpsToPdf(bytes, titleOf(name), signal),
  postscript: postscriptPdf,
  async office(platform, file, signal) {
    const text = PLAIN_TEXT.includes(extensionOf(file.name)) ? readText(file.bytes) : undefined;
    if (text !== undefined && !(await platform.office.converter())) return textToPdf(text, titleOf(file.name), signal);
    const [converted] = await officeToPdfs(platform, [file], '', signal);
    if (converted instanceof Error) throw converted;
    return converted as Uint8Array;
  },
};

/** All in one run of their program, whose start takes longer than most documents. One that fails keeps no other back. */
export async function officeToPdfs(
  { office }: Pick<Conversions, 'office'>,
  files: readonly PlatformFile[],
  pages = '',
  signal?: AbortSignal,
): Promise<(Uint8Array | Error)[]> {
  if (!(await office.converter()))
    throw new Error(t('ni Microsoft Office ni LibreOffice ne sont installés sur ce poste'));
  const converted = await office.convert(files.map(withItsType), { pages }, signal);
  return converted.map(one => (one instanceof Error ? one : one.bytes));
}

export async function convertToPdf(platform: Conversions, file: PlatformFile, signal?: AbortSignal): Promise<MadePdf> {
  if (file.bytes.length === 0) throw new Error(t('le fichier est vide'));
  const typed = withItsType(file);
  const made = await CONVERTERS[kindOfType(extensionOf(typed.name)) ?? 'office'](platform, typed, signal);
  if (!(made instanceof Uint8Array)) return made;
  return { bytes: made, ...(isCutPicture(file.bytes) && { isCut: true }) };
}

const JPEG_END = '\xff\xd9';

/** Of a photograph or a scan whose copy was broken off, the rest of the page is grey. */
export function isCutPicture(bytes: Uint8Array) {
  const picture = jpegHeader(bytes);
  return !!picture && findWord(bytes, JPEG_END, picture.start) < 0;
}

/** The programs that convert go by the name. */
function withItsType(file: PlatformFile): PlatformFile {
  const type = fileType(file);
  return !type || type === extensionOf(file.name) ? file : { ...file, name: `${file.name}.${type}` };
}

const titleOf = (name: string) => name.replace(/\.[^.]*$/, '');

/** A web page that lies on disk has its pictures beside it. */
function webSource({ name, bytes, location }: PlatformFile): WebSource {
  if (location && kindOfType(extensionOf(location)) === 'web') return { kind: 'file', path: location };
  const html = decodeText(bytes);
  if (html === undefined) throw new Error(t('« {name} » n’est pas un fichier texte.', { name }));
  return { kind: 'html', html };
}

/** What is attached to a mail within a mail stays attached, or there would be no end to it. */
async function convertAttachment(platform: Conversions, file: NamedFile, signal?: AbortSignal) {
  const kind = fileKind(file);
  if (kind === 'mail') return (await emailPdfDetailed(platform.web, file.bytes, {}, signal)).bytes;
  if (!kind) throw new Error(t('Fichier non pris en charge : PDF, images, documents Office, e-mails ou pages web.'));
  return (await convertToPdf(platform, file, signal)).bytes;
}

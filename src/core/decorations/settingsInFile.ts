import type { DocumentExtras } from '../document/extras';
import { base64Bytes } from '../pdf/decodeBase64';
import { imageFile } from '../pdf/imageFile';
import { asStream, deleteEntries, dictAt, nameAt, objectAt, setEntry, textAt } from '../pdf/objects';
import { type PDFDict, type PDFDocument, type PDFObject, PDFRawStream, type PDFRef } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1 } from '../pdf/strings';
import { hexText } from '../pdf/textString';
import type { SettingsText } from './settingsText';
import { storedDecorations } from './storedDecorations';

export const SETTINGS_KEY = 'OPdfDoc';
/** The pictures and PDF pages that the text names: in it, a photograph would take six times its size. */
export const FILES_KEY = 'OPdfDocFiles';

export function readSettings({ catalog }: { catalog: PDFDict }): Pick<DocumentExtras, 'headerFooter' | 'watermark'> {
  const files = dictAt(catalog, FILES_KEY);
  return storedDecorations(textAt(catalog, SETTINGS_KEY), name => {
    const stream = asStream(objectAt(files, name));
    const bytes = stream && (imageFile(stream) ?? readableBytes(stream));
    return bytes && btoa(latin1(bytes));
  });
}

/** Nothing takes out what the file has of them. `pictureOf` gives the images that pages draw. */
export async function writeSettings(
  { catalog, context }: PDFDocument,
  settings: SettingsText | undefined,
  pictureOf: (base64: string) => Promise<PDFRef | undefined> | undefined,
) {
  deleteEntries(catalog, SETTINGS_KEY, FILES_KEY);
  if (!settings) return;
  const files: [string, PDFRef][] = [];
  for (const [name, base64] of settings.files) {
    const image = await pictureOf(base64);
    // Pictures are compressed already.
    const register = () => context.register(PDFRawStream.of(context.obj({}), base64Bytes(base64)));
    files.push([name, image && isJpeg(context.lookup(image)) ? image : register()]);
  }
  setEntry(catalog, SETTINGS_KEY, hexText(settings.json));
  if (files.length) setEntry(catalog, FILES_KEY, Object.fromEntries(files));
}

/** A JPEG is stored as the file that it was. */
const isJpeg = (image: PDFObject | undefined) => nameAt(asStream(image)?.dict, 'Filter') === 'DCTDecode';

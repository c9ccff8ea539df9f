import { xmpTitle } from '../metadata/readXmp';
import type { CatalogueData } from '../opening/catalogueData';
import type { PDFDocument } from '../pdf/pdflib';

/** Some systems take the accents of file names apart. */
const plain = (text: string) => text.normalize().trim().toLowerCase();

/**
 * A save gives a document without a title the name of its file. Such a title is left out when the file is opened, so that
 * it follows the name: an offer made from that of another customer must not show his.
 */
export function withOwnTitle<Data extends CatalogueData>(doc: PDFDocument, data: Data, fileName: string): Data {
  const names = [plain(fileName), plain(fileName).replace(/\.pdf$/, '')];
  const isName = (title: string) => names.includes(plain(title));
  const { info } = data.extras;
  if (!isName(info.title)) return data;
  const other = xmpTitle(doc);
  return { ...data, extras: { ...data.extras, info: { ...info, title: isName(other) ? '' : other } } };
}

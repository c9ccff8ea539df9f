import { withoutPdf } from '../../shared/fileName';
import { buildPdf } from '../build/buildPdf';
import { pagesFromSource } from '../document/pageRef';
import { t } from '../i18n';
import { pageOutline } from '../links/addPageOutline';
import { writeOutlineTree } from '../links/outlineTree';
import { takesAnyText } from '../metadata/infoKeys';
import { parsePageRange } from '../pages/parsePageRange';
import { infoOf, setEntry } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { latin1 } from '../pdf/strings';
import { textString } from '../pdf/textString';
import { locateParagraphs } from './locateParagraphs';
import type { OfficeConversionResult } from './officeResult';
import { pageLines } from './pageLines';

/** Gives a converted document its bookmarks and properties, and keeps the pages that are named, such as "1-3, 8". */
export async function finishOfficePdf(
  { name, bytes, paragraphs = [], properties = {} }: OfficeConversionResult,
  pages: string,
): Promise<Uint8Array> {
  const doc = await openPdf(bytes);
  const count = doc.getPageCount();
  const records = pagesFromSource('office', count);
  const kept = pages.trim() ? parsePageRange(pages, count)?.flatMap(page => records[page - 1] ?? []) : records;
  if (!kept) {
    throw new Error(
      t('« {name} » : pages choisies hors du document ({count} page(s)) ou incompréhensibles (exemple : 1-3, 8)', {
        name,
        count,
      }),
    );
  }
  const hasChanged = [addBookmarks(doc, paragraphs), addFields(doc, properties)].includes(true);
  const finished = hasChanged ? await savePdf(doc) : bytes;
  if (kept.length === count && kept.every((page, index) => page === records[index])) return finished;
  return buildPdf(new Map([['office', finished]]), kept, { title: withoutPdf(name) });
}

/** In place of those that the office suite has written, if any of the paragraphs is found. */
function addBookmarks(doc: PDFDocument, paragraphs: NonNullable<OfficeConversionResult['paragraphs']>): boolean {
  if (paragraphs.length === 0) return false;
  const located = locateParagraphs(pageLines(doc), paragraphs);
  const nodes = pageOutline(
    doc,
    located.map(({ text, page, level }) => ({ title: text, page, level })),
  );
  if (nodes.length) writeOutlineTree(doc, nodes);
  return nodes.length > 0;
}

/** In place of those of the same name. */
function addFields(doc: PDFDocument, properties: Readonly<Record<string, string>>): boolean {
  const fields = Object.entries(properties).filter(([name, value]) => name && value && takesAnyText(name));
  if (fields.length === 0) return false;
  const { context } = doc;
  const info = infoOf(doc) ?? context.obj({});
  if (!infoOf(doc)) context.trailerInfo.Info = context.register(info);
  for (const [name, value] of fields) setEntry(info, latin1(new TextEncoder().encode(name)), textString(value));
  return true;
}

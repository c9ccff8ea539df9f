import { stripLineNumbers } from '../../../core/exports/structure/lineNumbers';
import { markParties } from '../../../core/exports/structure/parties';
import { pagesToDocx } from '../../../core/exports/word/pagesToDocx';
import type { Rect } from '../../../core/geometry/geometry';
import type { ColorMode } from '../../../core/images/pixelColors';
import type { RecognitionZone } from '../../../core/ocr/recognitionZones';
import { textAt } from '../../../core/pdf/objects';
import { languageOfTags } from '../../../core/structure/languageOfTags';
import { collect } from '../../../shared/collect';
import { areaDocxPage } from './areaDocxPage';
import type { ExportSource } from './exportSource';
import { readPagesForExport } from './readPagesForExport';

export interface WordExportOptions {
  title: string;
  images: boolean;
  /** Of the pictures. */
  colors?: ColorMode;
  /** For a document with printed line numbers: Word numbers the lines instead, or nobody does. */
  legal?: 'word' | 'ignore';
  /** For each page in turn, in its own space. */
  zones?: readonly (readonly RecognitionZone[])[];
}

export async function writeWord(source: ExportSource, { title, legal, ...reading }: WordExportOptions) {
  const read = await collect(
    readPagesForExport(source, { ...reading, graphics: reading.images, scans: reading.images }),
  );
  const isEmpty = read.every(({ lines }) => !lines.length);
  const { pages, found } = legal ? stripLineNumbers(read) : { pages: read, found: 0 };
  const bytes = pagesToDocx(legal ? markParties(pages) : pages, title, {
    legal: legal === 'word',
    language: await toldLanguage(source),
  });
  return { bytes, isEmpty, numberedPages: found };
}

async function toldLanguage({ doc }: ExportSource) {
  const { catalog } = await doc();
  return textAt(catalog, 'Lang') || languageOfTags(catalog);
}

export async function writeAreaWord(source: ExportSource, area: Rect, title: string) {
  const page = await areaDocxPage(source, area);
  return page && { bytes: pagesToDocx([page], title, { language: await toldLanguage(source) }) };
}

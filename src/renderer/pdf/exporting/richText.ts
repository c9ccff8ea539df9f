import type { Rect } from '../../../core/document/geometry';
import type { DocxPage } from '../../../core/exports/pages/exportPage';
import { textLines } from '../../../core/exports/pages/textLines';
import { linesToRtf } from '../../../core/exports/rtf/linesToRtf';
import { pagesToRtf } from '../../../core/exports/rtf/pagesToRtf';
import { structureOf } from '../../../core/exports/structure/structureOf';
import { linesToWpd } from '../../../core/exports/wordPerfect/linesToWpd';
import { pagesToWpd } from '../../../core/exports/wordPerfect/pagesToWpd';
import { areaDocxPage } from './areaDocxPage';
import type { ExportSource } from './exportSource';
import { readPages } from './readPages';

export interface RichTextOptions {
  title: string;
  format: 'rtf' | 'wpd';
  /** With tables, colours, lists and headers. */
  rich: boolean;
  /** Of a rich RTF document. */
  images: boolean;
}

export async function writeRichText(source: ExportSource, { title, format, rich, images }: RichTextOptions) {
  const isRtf = format === 'rtf';
  const pages: DocxPage[] = [];
  const reading = rich ? { images: images && isRtf } : { linesOnly: true };
  for await (const page of readPages(source, reading)) pages.push(page);
  return { bytes: write(), isEmpty: pages.every(({ lines }) => !lines.length) };

  function write() {
    if (rich) return isRtf ? pagesToRtf(structureOf(pages), title) : pagesToWpd(structureOf(pages));
    const lines = pages.map(page => textLines(page.lines));
    return isRtf ? linesToRtf(lines, title) : linesToWpd(lines);
  }
}

export async function writeAreaRtf(source: ExportSource, area: Rect, title: string) {
  const page = await areaDocxPage(source, area, { linesOnly: true });
  if (!page) return null;
  const lines = page.lines.map(({ segments, y, size, bold }) => ({
    text: segments.map(({ text }) => text).join('    '),
    y,
    size,
    bold,
  }));
  return { bytes: linesToRtf([lines], title) };
}

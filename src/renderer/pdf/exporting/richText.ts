import type { DocxPage } from '../../../core/exports/pages/exportPage';
import { linesToRtf } from '../../../core/exports/rtf/linesToRtf';
import { pagesToRtf } from '../../../core/exports/rtf/pagesToRtf';
import { structureOf } from '../../../core/exports/structure/structureOf';
import { linesToWpd } from '../../../core/exports/wordPerfect/linesToWpd';
import { pagesToWpd } from '../../../core/exports/wordPerfect/pagesToWpd';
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

export async function richText(source: ExportSource, { title, format, rich, images }: RichTextOptions) {
  const isRtf = format === 'rtf';
  const pages: DocxPage[] = [];
  for await (const page of readPages(source, rich ? { images: images && isRtf } : { linesOnly: true })) pages.push(page);
  return { bytes: write(), isEmpty: pages.every(({ lines }) => !lines.length) };

  function write() {
    if (rich) return isRtf ? pagesToRtf(structureOf(pages), title) : pagesToWpd(structureOf(pages));
    const lines = pages.map(textLines);
    return isRtf ? linesToRtf(lines, title) : linesToWpd(lines);
  }
}

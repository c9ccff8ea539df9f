import { encodeWindows1252 } from '../../../core/exports/pages/encodeWindows1252';
import { linesToText, stripRepeatedEdges } from '../../../core/exports/pages/textLines';
import { collect } from '../../../shared/collect';
import type { ExportSource } from './exportSource';
import { extractLines } from './readPagesForExport';

export interface PlainTextOptions {
  /** Without running headers and footers. */
  stripEdges: boolean;
  encoding: 'utf8' | 'ansi';
}

export async function writePlainText(source: ExportSource, { stripEdges, encoding }: PlainTextOptions) {
  const pages = await collect(extractLines(source));
  const isEmpty = pages.every(lines => lines.length === 0);
  const text = linesToText(stripEdges ? stripRepeatedEdges(pages) : pages).replaceAll('\n', '\r\n');
  // The mark tells older programs that it is UTF-8.
  const written =
    encoding === 'ansi' ? encodeWindows1252(text) : { bytes: new TextEncoder().encode(`\ufeff${text}`), lost: 0 };
  return { ...written, isEmpty };
}

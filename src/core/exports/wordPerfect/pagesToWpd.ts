import { heaviest } from '../../../shared/heaviest';
import { joinBytes } from '../../../shared/joinBytes';
import type {
  ExportStructure,
  MarginLine,
  Note,
  ParagraphBlock,
  StructuredPage,
  TableItem,
} from '../structure/exportStructure';
import { notesOf, textsOf } from '../structure/noteNumbers';
import { wpdFile, wpdGroup, zeros } from './wpdFile';
import { wpdText } from './wpdText';
import { fontName, WpdWriter } from './wpdWriter';
import { MOST_COLUMNS, writeTable } from './writeTable';

const UNITS_PER_POINT = 1200 / 72;
const LINE_END = 0x0a;
const PAGE_END = 0x0c;

/** The document with its looks, as far as WordPerfect 5.1 files hold them: without pictures, columns and backgrounds. */
export function pagesToWpd({ header, footer, pages }: ExportStructure): Uint8Array<ArrayBuffer> {
  const texts = pages.flatMap(({ items }) => items.flatMap(textsOf));
  const looks = texts.flatMap(({ runs, size }) =>
    runs.map(({ text, font }) => ({ length: text.length, font: fontName(font), size: String(fontSize(size)) })),
  );
  const usual = (key: 'font' | 'size') =>
    heaviest(looks.toSorted((a, b) => (a[key] < b[key] ? -1 : 1)).map(look => [look[key], look.length]));
  const writer = new WpdWriter(Number(usual('size') ?? 12), usual('font') ?? fontName(undefined));
  if (header.length) writer.write(...wpdGroup(0xd5, 0, marginWpd(header, pages.length)));
  if (footer.length) writer.write(...wpdGroup(0xd5, 2, marginWpd(footer, pages.length)));

  const notes: Note[] = [];
  pages.forEach((page, index) => {
    if (index && !page.isBelow && !page.flowsOn) {
      writer.reset();
      writer.write(PAGE_END);
    }
    writePage(writer, page);
    notes.push(...notesOf(page));
    // They end the sheet of paper on which their signs are.
    if (!pages[index + 1]?.isBelow) for (const note of notes.splice(0)) writeNote(writer, note);
  });
  return wpdFile(writer.area, writer.packets());
}

const fontSize = (size: number) => Math.max(4, Math.round(2 * size) / 2);

function writePage(writer: WpdWriter, { width, items }: StructuredPage) {
  const textWidth = Math.max(2400, Math.round((width - 144) * UNITS_PER_POINT));
  for (const item of items) {
    if (item.kind === 'text' || item.kind === 'box') {
      const { paragraphs } = item.kind === 'box' ? item.box : item;
      for (const paragraph of paragraphs) writeParagraph(writer, paragraph);
    } else if (item.kind === 'table' && item.table.columns > MOST_COLUMNS) {
      writeRows(writer, item.table);
    } else if (item.kind === 'table' && item.table.rows.length) {
      writer.align(undefined);
      writeTable(writer, item.table, textWidth);
    }
  }
}

function writeNote(writer: WpdWriter, { mark, runs, size }: Note) {
  writer.align(undefined);
  const font = runs[0]?.font;
  for (const run of [{ text: mark, font, script: 'super' as const }, { text: ' ', font }, ...runs])
    writer.run(run, size);
  writer.write(LINE_END);
}

/** They lead to a number, or to what is still to be written. */
const DOTS = ` ${'.'.repeat(20)} `;

function writeParagraph(writer: WpdWriter, paragraph: ParagraphBlock) {
  const { runs, size, role, label, leader } = paragraph;
  writer.align(paragraph.align);
  if (role === 'li') writer.run({ text: '• ' }, size);
  if (label) writer.run({ text: `${label} ` }, size);
  for (const run of runs) writer.run(leader ? { ...run, text: run.text.replace('\t', DOTS) } : run, size);
  writer.write(LINE_END);
}

function writeRows(writer: WpdWriter, { rows }: TableItem) {
  writer.align(undefined);
  for (const { cells } of rows) {
    cells.forEach((cell, index) => {
      if (index) writer.write(0x20, 0x20);
      for (const run of cell.runs) writer.run(run, cell.size);
    });
    writer.write(LINE_END);
  }
}

function marginWpd(lines: readonly MarginLine[], pageCount: number): number[] {
  const text = lines.flatMap(({ parts }) => [
    ...parts.flatMap(part => {
      if (typeof part === 'string') return [wpdText(part)];
      // WordPerfect has no sign for the number of pages.
      return [part.field === 'page' ? Uint8Array.of(0x02) : wpdText(String(pageCount))];
    }),
    Uint8Array.of(LINE_END),
  ]);
  const centred = wpdGroup(0xd0, 6, [0, 2]);
  return [...zeros(7), 1, ...zeros(10), ...centred, ...joinBytes(text)];
}

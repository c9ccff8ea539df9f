// What is written in our exports, and which words of a page are missing there.
import { execFileSync } from 'node:child_process';
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { unescapeXml } from '../../src/shared/xml';
import type { ExportFormat } from '../../test/exportPage/main';

/** How the text is got out of a file of each format. */
export const TEXTS: Readonly<Record<ExportFormat, (bytes: Uint8Array) => string>> = {
  text: bytes => new TextDecoder().decode(bytes),
  word: wordText,
  wordPictures: wordText,
  rtf: rtfText,
  rtfText,
  wpd: wpdText,
  excel: excelText,
  excelPictures: excelText,
};

export const ENDINGS: Readonly<Record<ExportFormat, string>> = {
  text: '.txt',
  word: '.docx',
  wordPictures: '.pictures.docx',
  rtf: '.rtf',
  rtfText: '.text.rtf',
  wpd: '.wpd',
  excel: '.xlsx',
  excelPictures: '.pictures.xlsx',
};

/** With the labels of charts, which describe their pictures. */
function wordText(bytes: Uint8Array) {
  const parts = unzipSync(bytes, {
    filter: ({ name }) => /^word\/(?:document|header|footer|footnotes)\.xml$/.test(name),
  });
  return Object.values(parts)
    .map(xml => strFromU8(xml).replace(/<wp:docPr [^>]*descr="([^"]*)"[^>]*>/g, '$1\n'))
    .map(xml => unescapeXml(xml.replace(/<\/w:p>|<w:(?:tab|br)\b[^>]*>/g, '\n').replace(/<[^>]+>/g, '')))
    .join('\n');
}

/** Of the files that we write. */
function rtfText(bytes: Uint8Array) {
  const body = new TextDecoder('latin1')
    .decode(bytes)
    // The sign of a footnote stands in the text and before the note, which begins on a line of its own.
    .replace(/\{\\footnote/g, '\\par ')
    .replace(/^.*?\\viewkind4|\{\\sp\{.*?\}\}|\{\\pict.*?\}|\{\\\*\\fldinst(?:\{.*?\}| \w+)\}/gs, '');
  return body.replace(
    /\\([\\{}])|\\u(-?\d+)\?|(\\(?:par|cell|tab|line|column)\b) ?|\r\n|\\-|\\[a-z]+-?\d* ?|[{}]/g,
    (_, sign, unit, end) => sign ?? (unit ? String.fromCharCode(unit & 0xffff) : end ? '\n' : ''),
  );
}

function wpdText(bytes: Uint8Array) {
  const file = join(tmpdir(), `ostrel-measure-${process.pid}.wpd`);
  writeFileSync(file, bytes);
  try {
    return execFileSync('wpd2text', [file], { maxBuffer: 1 << 30 }).toString();
  } finally {
    rmSync(file);
  }
}

/** The cells of a workbook, and numbers as a page may write them. */
function excelText(bytes: Uint8Array) {
  const sheets = Object.entries(unzipSync(bytes, { filter: ({ name }) => name.startsWith('xl/worksheets/sheet') }));
  return sheets
    .flatMap(([, xml]) => Array.from(strFromU8(xml).matchAll(/<(t|v|oddHeader|oddFooter)\b[^>]*>([^<]*)/g)))
    .map(([, tag, text = '']) => (tag === 'v' ? writings(Number(text)) : unescapeXml(text)))
    .join('\n');
}

const writings = (value: number) =>
  [value, value * 100]
    .flatMap(value => [0, 1, 2].flatMap(digits => ['fr', 'en', 'de'].map(language => ({ value, digits, language }))))
    .map(({ value, digits, language }) => value.toLocaleString(language, { minimumFractionDigits: digits }))
    .concat(String(value))
    .join(' ');

/** Ligatures spelled out, accents composed, and nothing that is no character. */
function wordsOf(text: string) {
  const plain = text
    .normalize('NFKC')
    .replaceAll('\u00ad', '-')
    .replace(/\p{Cf}/gu, '');
  return plain
    .replace(/[\p{Cc}\ufffd\p{Co}]/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);
}

/** Running headers and footers, which most formats write once for all pages, on the first of their pages only. */
export function withRunningLinesOnce(text: string) {
  const pages = text.split('\f').map(page => page.split('\n'));
  const shapeOf = (line: string) => line.replace(/\d+/g, '#').trim();
  const counts = new Map<string, number>();
  for (const page of pages)
    for (const shape of new Set(page.map(shapeOf))) counts.set(shape, (counts.get(shape) ?? 0) + 1);
  const seen = new Set<string>();
  const isFirst = (shape: string) => !seen.has(shape) && seen.add(shape);
  const isKept = (shape: string) => (counts.get(shape) ?? 0) < Math.max(2, pages.length / 2) || isFirst(shape);
  return pages.flatMap(lines => lines.filter(line => isKept(shapeOf(line)))).join('\n');
}

/** Dots that lead to a page number, and bullets: other programs draw them. */
const DRAWN = /^[.•●○▪]+$/;

export function compareWords(theirs: string, ours: string) {
  const wanted = wordsOf(theirs).filter(word => !DRAWN.test(word));
  const found = wordsOf(ours);
  const counts = new Map<string, number>();
  for (const word of found) counts.set(word, (counts.get(word) ?? 0) + 1);
  const others = wanted.filter(word => {
    const count = counts.get(word) ?? 0;
    counts.set(word, count - 1);
    return count <= 0;
  });

  const all = found.join('');
  const places = new Map<string, number>();
  const [missing, joined]: [string[], string[]] = [[], []];
  for (const word of others) {
    if (isBrokenByLine(word, counts)) continue;
    const at = all.indexOf(word, places.get(word) ?? 0);
    places.set(word, at < 0 ? all.length : at + word.length);
    (at < 0 ? missing : joined).push(word);
  }
  return { words: wanted.length, missing, joined };
}

/** `pdftotext` joins what a line has broken by a hyphen. */
function isBrokenByLine(word: string, counts: ReadonlyMap<string, number>) {
  return Array.from(word).some((_, at) => at > 0 && counts.has(`${word.slice(0, at)}-`) && counts.has(word.slice(at)));
}

// Counts the words of PDF files that are in our exports of them, against those that `pdftotext` finds.
//   npm run measure -- exportedWords FILE_OR_FOLDER… [--format text]… [--all]
// Files are exported in a browser, from the flattened copy that all exports are made of.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { strFromU8, unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { DEFAULT_FLATTEN } from '../../src/core/flattening/flattenChoice';
import { unescapeXml } from '../../src/shared/xml';
import type { ExportFormat } from '../../test/exportPage/main';
import { openDocument } from '../../test/openDocument';
import { servePage, startBrowser } from '../../test/servePage';
import { browserPath, pdfFiles, plugEngineCMaps } from './files';

/** How the text is got out of a file of each format. */
const TEXTS: Readonly<Record<ExportFormat, (bytes: Buffer) => string>> = {
  text: bytes => bytes.toString(),
  word: wordText,
  wordPictures: wordText,
  rtf: rtfText,
  rtfText,
  wpd: wpdText,
  excel: excelText,
  excelPictures: excelText,
};

/** With the labels of charts, which describe their pictures. */
function wordText(bytes: Buffer) {
  const parts = unzipSync(bytes, { filter: ({ name }) => /^word\/(?:document|header|footer)\.xml$/.test(name) });
  return Object.values(parts)
    .map(xml => strFromU8(xml).replace(/<wp:docPr [^>]*descr="([^"]*)"[^>]*>/g, '$1\n'))
    .map(xml => unescapeXml(xml.replace(/<\/w:p>|<w:(?:tab|br)\b[^>]*>/g, '\n').replace(/<[^>]+>/g, '')))
    .join('\n');
}

/** Of the files that we write. */
function rtfText(bytes: Buffer) {
  const body = bytes
    .toString('latin1')
    .replace(/^.*?\\viewkind4|\{\\pict.*?\}|\{\\\*\\fldinst(?:\{.*?\}| \w+)\}/gs, '');
  return body.replace(
    /\\([\\{}])|\\u(-?\d+)\?|(\\(?:par|cell|tab|line|column)\b) ?|\r\n|\\[a-z]+-?\d* ?|[{}]/g,
    (_, sign, unit, end) => sign ?? (unit ? String.fromCharCode(unit & 0xffff) : end ? '\n' : ''),
  );
}

function wpdText(bytes: Buffer) {
  const file = join(folder, 'copy.wpd');
  writeFileSync(file, bytes);
  return execFileSync('wpd2text', [file], { maxBuffer: 1 << 30 }).toString();
}

/** The cells of a workbook, and numbers as a page may write them. */
function excelText(bytes: Buffer) {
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

const WORST = 10;
const TIME_LIMIT_MS = 60_000;

interface Result {
  name: string;
  words: number;
  /** Not in our text, whatever its spaces. */
  missing: string[];
  /** In our text, but joined to others or broken. */
  joined: string[];
  seconds: number;
  theirSeconds: number;
  pauseMs: number;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { format: { type: 'string', multiple: true }, all: { type: 'boolean' } },
});
const formats = (options.format ?? Object.keys(TEXTS)) as ExportFormat[];
const files = pdfFiles(positionals);

plugEngineCMaps();
const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
const { address, stop } = await servePage('exportPage');
const browser = await startBrowser(browserPath());
const results = new Map(formats.map(format => [format, [] as Result[]]));
const failures: string[] = [];
for (const file of files) {
  const copy = join(folder, 'copy.pdf');
  try {
    writeFileSync(copy, await finishedCopy(file));
  } catch (error) {
    failures.push(`${basename(file)}  not opened: ${error}`);
    continue;
  }
  for (const format of formats) {
    const page = await browser.newPage();
    try {
      results.get(format)?.push({ name: basename(file), ...(await withinLimit(measure(page, copy, format))) });
    } catch (error) {
      failures.push(`${basename(file)}  ${format}: ${error}`);
    }
    await page.close();
  }
}
await browser.close();
await stop();
rmSync(folder, { recursive: true });
for (const format of formats) report(format, results.get(format) ?? []);
console.log(`\nFailed: ${failures.length}`);
for (const failure of failures) console.log(`  ${failure}`);

async function finishedCopy(file: string) {
  const { pages, build } = await openDocument([readFileSync(file)]);
  return (await build(pages, { security: null }, { isPrint: true, flatten: DEFAULT_FLATTEN })).bytes;
}

async function withinLimit<Result>(work: Promise<Result>): Promise<Result> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('too slow')), TIME_LIMIT_MS);
  });
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

async function measure(page: Page, copy: string, format: ExportFormat): Promise<Omit<Result, 'name'>> {
  const start = performance.now();
  const theirs = execFileSync('pdftotext', [copy, '-'], { timeout: TIME_LIMIT_MS, maxBuffer: 1 << 30, stdio: 'pipe' });
  const theirSeconds = (performance.now() - start) / 1000;
  await page.goto(address);
  await page.waitForFunction(() => window.exportFile);
  await page.setInputFiles('input', copy);
  const { ms, pauseMs, base64 } = await page.evaluate(format => window.exportFile(format), format);
  const ours = TEXTS[format](Buffer.from(base64, 'base64'));
  return { ...compare(theirs.toString(), ours), seconds: ms / 1000, theirSeconds, pauseMs };
}

/** Ligatures spelled out, accents composed, and nothing that is no character. */
function wordsOf(text: string) {
  const plain = text.normalize('NFKC').replaceAll('\u00ad', '-');
  return plain
    .replace(/[\p{Cc}\ufffd\ufeff]/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);
}

function compare(theirs: string, ours: string): Pick<Result, 'words' | 'missing' | 'joined'> {
  const wanted = wordsOf(theirs);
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
    const at = all.indexOf(word, places.get(word) ?? 0);
    places.set(word, at < 0 ? all.length : at + word.length);
    (at < 0 ? missing : joined).push(word);
  }
  return { words: wanted.length, missing, joined };
}

function report(format: ExportFormat, measured: readonly Result[]) {
  const sum = (of: (result: Result) => number) => measured.reduce((total, result) => total + of(result), 0);
  const percent = (part: number, whole: number) => `${((100 * part) / (whole || 1)).toFixed(2)} %`;
  const worst = measured
    .filter(({ missing, joined }) => missing.length + joined.length)
    .sort((a, b) => b.missing.length - a.missing.length || b.joined.length - a.joined.length);
  console.log(`\n${format}`);
  console.table(
    Object.fromEntries(
      (options.all ? worst : worst.slice(0, WORST)).map(({ name, words, missing, joined }) => [
        name,
        {
          words,
          missing: missing.length,
          joined: joined.length,
          such: [...missing, ...joined].slice(0, 6).join(' ').slice(0, 70),
        },
      ]),
    ),
  );
  const words = sum(result => result.words);
  console.log(`Files: ${measured.length}, words: ${words}
Missing: ${percent(
    sum(({ missing }) => missing.length),
    words,
  )}; joined or broken: ${percent(
    sum(({ joined }) => joined.length),
    words,
  )}
Time: ${sum(({ seconds }) => seconds).toFixed(1)} s, pdftotext ${sum(({ theirSeconds }) => theirSeconds).toFixed(1)} s
Longest pause of the page: ${Math.max(0, ...measured.map(({ pauseMs }) => pauseMs)).toFixed()} ms`);
}

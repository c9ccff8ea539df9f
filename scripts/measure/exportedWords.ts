// Counts the words of PDF files that are in our exports of them, against those that `pdftotext` finds.
//   npm run measure -- exportedWords FILE_OR_FOLDER… [--format text]… [--browser] [--all]
// Exports are made of the flattened copy, as in the program. With `--browser`, text is exported there too, as all else is.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { strFromU8, unzipSync } from 'fflate';
import { chromium } from 'playwright-core';
import { DEFAULT_FLATTEN } from '../../src/core/flattening/flattenChoice';
import { openPdf } from '../../src/core/pdf/openPdf';
import { writePlainText } from '../../src/renderer/pdf/exporting/writePlainText';
import { unescapeXml } from '../../src/shared/xml';
import type { ExportFormat } from '../../test/exportPage/main';
import { openDocument } from '../../test/openDocument';
import { servePage } from '../../test/servePage';
import { eachAlone } from './eachAlone';
import { browserPath, pdfFiles, plugEngineCMaps } from './files';

/** How the text is got out of a file of each format. */
const TEXTS: Readonly<Record<ExportFormat, (bytes: Uint8Array) => string>> = {
  text: bytes => new TextDecoder().decode(bytes),
  word: wordText,
  wordPictures: wordText,
  rtf: rtfText,
  rtfText,
  wpd: wpdText,
  excel: excelText,
  excelPictures: excelText,
};

/** With the labels of charts, which describe their pictures. */
function wordText(bytes: Uint8Array) {
  const parts = unzipSync(bytes, { filter: ({ name }) => /^word\/(?:document|header|footer)\.xml$/.test(name) });
  return Object.values(parts)
    .map(xml => strFromU8(xml).replace(/<wp:docPr [^>]*descr="([^"]*)"[^>]*>/g, '$1\n'))
    .map(xml => unescapeXml(xml.replace(/<\/w:p>|<w:(?:tab|br)\b[^>]*>/g, '\n').replace(/<[^>]+>/g, '')))
    .join('\n');
}

/** Of the files that we write. */
function rtfText(bytes: Uint8Array) {
  const body = new TextDecoder('latin1')
    .decode(bytes)
    .replace(/^.*?\\viewkind4|\{\\pict.*?\}|\{\\\*\\fldinst(?:\{.*?\}| \w+)\}/gs, '');
  return body.replace(
    /\\([\\{}])|\\u(-?\d+)\?|(\\(?:par|cell|tab|line|column)\b) ?|\r\n|\\[a-z]+-?\d* ?|[{}]/g,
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

const WORST = 10;
const TIME_LIMIT_MS = 60_000;

interface Count {
  words: number;
  /** Not in our text, whatever its spaces. */
  missing: string[];
  /** In our text, but joined to others or broken. */
  joined: string[];
  seconds: number;
  theirSeconds: number;
  /** Of the page, while it waits for the export. */
  pauseMs: number;
}

interface Result {
  name: string;
  counts: Partial<Record<ExportFormat, Count>>;
  failure?: string;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    format: { type: 'string', multiple: true },
    browser: { type: 'boolean' },
    all: { type: 'boolean' },
    one: { type: 'string' },
    page: { type: 'string' },
    endpoint: { type: 'string' },
  },
});
const formats = (options.format ?? Object.keys(TEXTS)) as ExportFormat[];

if (options.one) process.stdout.write(JSON.stringify(await measure(options.one, positionals[0] ?? '')));
else await measureAll(pdfFiles(positionals));

async function measureAll(files: string[]) {
  const flags = formats.map(format => `--format=${format}`);
  const needsBrowser = options.browser || formats.some(format => format !== 'text');
  const served = needsBrowser ? await servePage('exportPage') : undefined;
  const browser = needsBrowser ? await chromium.launchServer({ executablePath: browserPath() }) : undefined;
  if (served && browser) {
    // Builds it.
    await fetch(served.address);
    flags.push(`--page=${served.address}`, `--endpoint=${browser.wsEndpoint()}`);
  }
  const failed = (file: string, error: unknown) => ({ name: basename(file), counts: {}, failure: String(error) });
  const results = await eachAlone<Result>(files, {
    script: import.meta.filename,
    flags,
    timeLimitMs: 3 * TIME_LIMIT_MS,
    failed,
  });
  await browser?.close();
  await served?.stop();

  for (const format of formats) report(format, results);
  const failures = results.filter(({ failure }) => failure);
  console.log(`\nFailed: ${failures.length}`);
  for (const { name, failure } of failures) console.log(`  ${name}  ${failure?.slice(0, 200)}`);
}

async function measure(file: string, password: string): Promise<Result> {
  plugEngineCMaps();
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const copy = join(folder, 'copy.pdf');
  try {
    const { pages, build } = await openDocument([readFileSync(file)], password);
    const built = await build(pages, { security: null }, { isPrint: true, flatten: DEFAULT_FLATTEN });
    writeFileSync(copy, built.bytes);
    const start = performance.now();
    const limits = { timeout: TIME_LIMIT_MS, maxBuffer: 1 << 30, stdio: 'pipe' } as const;
    const theirs = execFileSync('pdftotext', [copy, '-'], limits).toString();
    const theirSeconds = (performance.now() - start) / 1000;

    const counts: Result['counts'] = {};
    for (const format of formats) {
      const { ms, pauseMs, bytes } = options.page ? await exportInPage(copy, format) : await exportText(built.bytes);
      counts[format] = { ...compare(theirs, TEXTS[format](bytes)), seconds: ms / 1000, theirSeconds, pauseMs };
    }
    return { name: basename(file), counts };
  } finally {
    rmSync(folder, { recursive: true });
  }
}

async function exportText(file: Uint8Array) {
  const start = performance.now();
  const doc = await openPdf(file);
  const source = {
    file: new Blob([file as Uint8Array<ArrayBuffer>]),
    doc: async () => doc,
    pdf: () => Promise.reject(new Error('text needs no rendering engine')),
    onProgress() {},
  };
  const { bytes } = await writePlainText(source, { stripEdges: false, encoding: 'utf8' });
  return { bytes, ms: performance.now() - start, pauseMs: 0 };
}

async function exportInPage(copy: string, format: ExportFormat) {
  const browser = await chromium.connect(options.endpoint ?? '');
  try {
    const page = await browser.newPage();
    await page.goto(options.page ?? '');
    await page.waitForFunction(() => window.exportFile);
    await page.setInputFiles('input', copy);
    const { base64, ...times } = await page.evaluate(format => window.exportFile(format), format);
    return { bytes: Buffer.from(base64, 'base64'), ...times };
  } finally {
    await browser.close();
  }
}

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

function compare(theirs: string, ours: string): Pick<Count, 'words' | 'missing' | 'joined'> {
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

function report(format: ExportFormat, results: readonly Result[]) {
  const measured = results.flatMap(({ name, counts }) => (counts[format] ? [{ name, ...counts[format] }] : []));
  const sum = (of: (count: Count) => number) => measured.reduce((total, count) => total + of(count), 0);
  const words = sum(count => count.words);
  const share = (of: (count: Count) => string[]) =>
    `${((100 * sum(count => of(count).length)) / (words || 1)).toFixed(2)} %`;
  const worst = measured
    .filter(({ missing, joined }) => missing.length + joined.length)
    .sort((a, b) => b.missing.length - a.missing.length || b.joined.length - a.joined.length);
  const rows = (options.all ? worst : worst.slice(0, WORST)).map(({ name, words, missing, joined }) => {
    const such = [...missing, ...joined].slice(0, 6).join(' ').slice(0, 70);
    return [name, { words, missing: missing.length, joined: joined.length, such }] as const;
  });
  console.log(`\n${format}`);
  console.table(Object.fromEntries(rows));
  console.log(`Files: ${measured.length}, words: ${words}
Missing: ${share(({ missing }) => missing)}; joined or broken: ${share(({ joined }) => joined)}
Time: ${sum(({ seconds }) => seconds).toFixed(1)} s, pdftotext ${sum(({ theirSeconds }) => theirSeconds).toFixed(1)} s
Longest pause of the page: ${Math.max(0, ...measured.map(({ pauseMs }) => pauseMs)).toFixed()} ms`);
}

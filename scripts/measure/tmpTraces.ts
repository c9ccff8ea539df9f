/*
 * Removes words from the first page of each PDF, builds the file anew and checks what `findTraces`
 * tells of them against what `pdftotext` and `qpdf` still find. Without `--one` the script hands
 * the files to `eachAlone` with its own path and prints the lines that come back; with it, one
 * file is measured and its result written as JSON. Up to three words are tried one by one, then
 * the whole page at once. Both tools must be on the path, and `/tmp` must be writable.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import { parseArgs } from 'node:util';
import { buildPdfDetailed } from '../../src/core/build/buildPdf';
import { editorDataOf } from '../../src/core/document/readEditorData';
import { takeOver } from '../../src/core/document/takeOver';
import { pageWords } from '../../src/core/mrc/pageWords';
import { openPdf } from '../../src/core/pdf/openPdf';
import { findTraces } from '../../src/core/redaction/traces/findTraces';
import { normalizeQuery } from '../../src/core/search/normalize';
import { salvagePageText } from '../../src/core/text/readPageText';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugEngineCMaps } from './files';
const { values: options, positionals } = parseArgs({ allowPositionals: true, options: { one: { type: 'string' } } });
interface R { name: string; lines: string[]; words: number; whole: number; ms: number; failure?: string }
if (options.one) process.stdout.write(JSON.stringify(await measure(options.one)));
else {
  // For a failed process the first line with "Error" in its stderr tells more than the whole
  // message, so that is preferred; both are cut to 150 characters.
  const results = await eachAlone<R>(pdfFiles(positionals), { script: import.meta.filename, timeLimitMs: 60000, failed: (file, error) => ({ name: basename(file), lines: [], words: 0, whole: 0, ms: 0, failure: String((error as any).stderr ?? error).split('\n').filter(l => /Error/.test(l))[0]?.slice(0, 150) ?? String(error).slice(0, 150) }) });
  for (const r of results) { if (r.failure) console.log(r.name, 'FAILED', r.failure); for (const l of r.lines) console.log(r.name + '\t' + l); }
  console.log(results.length, 'files', results.reduce((s, r) => s + r.words, 0), 'words');
}
async function measure(file: string): Promise<R> {
  plugEngineCMaps();
  const r: R = { name: basename(file), lines: [], words: 0, whole: 0, ms: 0 };
  const bytes = new Uint8Array(readFileSync(file));
  const doc = await openPdf(bytes);
  // `build` uses the same key, 's1', for the file's bytes and its password; change them together.
  const taken = takeOver('s1', doc.getPageCount(), await editorDataOf(doc, bytes));
  const words = pageWords(salvagePageText(doc.getPage(0)));
  // Words of four letters or more that begin with a capital: "Anna" passes, "Ann" and "U.S."
  // don't. The map keeps one entry per spelling.
  const names = [...new Map(words.filter(w => /^\p{Lu}[\p{L}]{3,}$/u.test(w.text)).map(w => [w.text, w])).values()];
  const pictures = { page: async () => Uint8Array.from(Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==', 'base64')), unpack: () => Promise.reject(new Error('no')) };
  // Puts the redactions on the first page, index 0, and passes the other pages on as they are. The
  // time covers opening the result and finding traces, not the build.
  async function build(redactions: readonly any[]) {
    const pages = taken.pages.map((page: any, index: number) => (index ? page : { ...page, redactions }));
    const built = await buildPdfDetailed(new Map([['s1', bytes]]), pages, { extras: { ...taken.extras, security: null } as any, pictures: pictures as any, passwords: new Map([['s1', '']]) });
    const t = performance.now();
    const report = findTraces(await openPdf(built.bytes), built.removedTexts, '');
    return { built, report, ms: performance.now() - t };
  }
  // Spreads the sample over the page: 10 names give step 3, so indexes 0, 3, 6 and 9, of which the
  // first three are taken.
  const step = Math.max(1, Math.floor(names.length / 3));
  for (const word of names.filter((_, i) => i % step === 0).slice(0, 3)) {
    // Every occurrence on the first page with this exact spelling goes, not just the sampled one.
    const rects = words.filter(w => w.text === word.text).map(w => w.rect);
    const { built, report } = await build(rects);
    r.words++;
    // The process id keeps processes that run side by side from overwriting each other's file.
    const out = `/tmp/redact-${process.pid}.pdf`;
    writeFileSync(out, built.bytes);
    // Compares whole runs of letters, so that "Anna" is not found in "Annabel".
    const has = (text: string) => (normalizeQuery(text).match(/\p{L}+/gu) ?? []).includes(normalizeQuery(word.text));
    // `pdftotext` ends each page with a form feed, so the index of a part is the page's number
    // counted from 0.
    const shown = execFileSync('pdftotext', [out, '-'], { encoding: 'utf8', maxBuffer: 1 << 28, stdio: ['ignore', 'pipe', 'ignore'] }).split('\f').flatMap((t, i) => (has(t) ? i : []));
    let strings: string[] = [];
    try {
      const json = JSON.parse(execFileSync('qpdf', ['--json=2', '--warning-exit-0', out], { encoding: 'utf8', maxBuffer: 1 << 28, stdio: ['ignore', 'pipe', 'ignore'] }));
      // In this JSON, text strings begin with "u:", which is cut off; names and binary strings are
      // passed over.
      (function walk(v: any) { if (typeof v === 'string') { if (v.startsWith('u:')) strings.push(v.slice(2)); } else if (v && typeof v === 'object') Object.values(v).forEach(walk); })(json.qpdf[1]);
    } catch (e) { r.lines.push('qpdf json ' + String(e).slice(0, 80)); }
    strings = [...new Set(strings.filter(has))];
    rmSync(out);
    const mine = report.traces.filter(t => normalizeQuery(t.word) === normalizeQuery(word.text));
    const myPages = new Set(mine.filter(t => t.kind === 'page').flatMap(t => t.pages));
    const missedPages = shown.filter(p => !myPages.has(p));
    const texts = new Set(mine.map(t => t.text));
    // A string counts as told only if a trace has exactly the same text, whereas pages are
    // compared by number.
    const missedStrings = strings.filter(s => !texts.has(s));
    if (missedPages.length) r.lines.push(`MISSED PAGES ${word.text} ${missedPages} told ${[...myPages]} unread ${report.unreadPages} kinds ${mine.map(t => t.kind)}`);
    if (missedStrings.length) r.lines.push(`STRINGS ${word.text}: ${JSON.stringify(missedStrings.slice(0, 3)).slice(0, 200)} kinds ${mine.map(t => t.kind)}`);
    if (report.isClean && (shown.length || strings.length)) r.lines.push(`FALSE CLEAN ${word.text}`);
    if (shown.length + strings.length) r.lines.push(`ok ${word.text}: ${mine.map(t => `${t.kind}${t.pages}`).join(' ').slice(0, 100)}`);
  }
  // A rectangle of 20,000 points each way, far larger than usual pages, to take all words of the
  // first page at once.
  const whole = await build([[-1e4, -1e4, 1e4, 1e4]]);
  const told = new Set(whole.report.traces.map(t => t.word));
  r.lines.push(`WHOLE ${words.length} words removed, ${told.size} told, ${Math.round(whole.ms)} ms: ${[...told].slice(0, 25).join(' ')}`);
  return r;
}

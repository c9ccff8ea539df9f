/*
 * Turns flat OpenDocument sources and a list of changes into PDF files: one of the source as it
 * is, and one for each change. The XML is edited as text, then written to a file that soffice
 * prints, and the PDF is moved to its place. Each change starts from the unchanged source, so
 * 2.pdf doesn't contain the first change. The new folder is left for the caller to remove.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { escapeXml } from '../../../src/shared/xml';
import type { Edit } from './makeChange';

type Changes = Record<string, [Edit['kind'], find: string, by: string][]>;

/** Matches the words also where the source breaks its lines. */
const sought = (words: string) =>
  new RegExp(
    words
      .split(' ')
      .map(word => escapeXml(word).replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
      .join('\\s+'),
  );

function changed(source: string, [kind, find, by]: Changes[string][number]) {
  const words = sought(find);
  // A function as the replacement keeps a $ in the new text literal. Only the first match is
  // replaced.
  if (kind === 'replace') return source.replace(words, () => escapeXml(by));
  const tag = kind === 'item' ? 'text:list-item' : 'text:p';
  const elements = source.matchAll(new RegExp(`<${tag}[ >][\\s\\S]*?</${tag}>`, 'g'));
  for (const { 0: element, index } of elements) {
    if (!words.test(element.replace(/<[^>]*>/g, ''))) continue;
    // The copy keeps the opening tag of its first paragraph, and with it the style, while the text
    // is replaced.
    const copy = element.replace(
      /(<text:p[^>]*>)[\s\S]*?<\/text:p>/,
      (_, begin) => `${begin}${escapeXml(by)}</text:p>`,
    );
    const end = index + element.length;
    return source.slice(0, end) + copy + source.slice(end);
  }
  throw new Error(`« ${find} » is nowhere`);
}

/** Has LibreOffice print documents into a folder, under their names. */
export function printOffice(files: readonly string[], folder: string, profile: string): void {
  // A profile of its own keeps this run apart from a LibreOffice that is already open.
  const options = [`-env:UserInstallation=file://${profile}`, '--headless', '--convert-to', 'pdf', '--outdir', folder];
  if (files.length) execFileSync('soffice', [...options, ...files], { stdio: 'ignore' });
}

/**
 * Has LibreOffice lay out the documents of a folder, and lay them out anew after each change that its `edits.json` names.
 * Answers where: a folder for each document, with `before.pdf`, `1.pdf` and so on.
 */
export function makePairs(folder: string): string {
  const pairs = mkdtempSync(join(tmpdir(), 'ostrel-pairs-'));
  const profile = join(pairs, 'profile');
  function write(source: string, target: string) {
    const file = join(pairs, 'a.fodt');
    writeFileSync(file, source);
    printOffice([file], pairs, profile);
    // soffice names the PDF after its source, so a.pdf has to be moved before the next run writes
    // it again.
    renameSync(join(pairs, 'a.pdf'), target);
    rmSync(file);
  }
  const documents: Changes = JSON.parse(readFileSync(join(folder, 'edits.json'), 'utf8'));
  for (const [name, changes] of Object.entries(documents)) {
    const source = readFileSync(join(folder, 'sources', `${name}.fodt`), 'utf8');
    const target = join(pairs, name);
    mkdirSync(target);
    write(source, join(target, 'before.pdf'));
    for (const [at, change] of changes.entries()) write(changed(source, change), join(target, `${at + 1}.pdf`));
    // Entry 0 belongs to 1.pdf, so the edits must stay in the order of the changes.
    const edits = changes.map(([kind, find, by]): Edit => ({ kind, find, new: by }));
    writeFileSync(join(target, 'edits.json'), JSON.stringify(edits));
  }
  rmSync(profile, { recursive: true, force: true });
  return pairs;
}
